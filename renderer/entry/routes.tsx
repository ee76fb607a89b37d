import type { AreaRoutes } from "../shell/routing/area-routes.ts"

export const routes: AreaRoutes = {
  "/": () => import("./app-initializer.tsx").then((screens) => screens.AppInitializer),
  "/boot": () => import("./boot/boot.tsx").then((screens) => screens.Boot),
  "/mode-select": () => import("./mode-select/mode-select.tsx").then((screens) => screens.ModeSelect),
  "/setup": () => import("./setup/setup.tsx").then((screens) => screens.Setup),
  "/login": () => import("./login/login.tsx").then((screens) => screens.Login),
  "/reset-password": () => import("./cloud/reset-password.tsx").then((screens) => screens.ResetPassword),
  "/cloud-auth": () => import("./cloud/cloud-auth.tsx").then((screens) => screens.CloudAuth),
  "/cloud-setup": () => import("./cloud/cloud-setup.tsx").then((screens) => screens.CloudSetup),
}
