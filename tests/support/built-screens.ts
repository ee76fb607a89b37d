import { execFileSync } from "node:child_process"

/** Tests open the screens as they are shipped, so those are brought up to date before the first file starts. */
export default function buildScreens() {
  execFileSync("bash", [`${import.meta.dirname}/../../installer/build-screens.sh`], { stdio: "inherit" })
}
