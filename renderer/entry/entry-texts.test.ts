import { expect, test } from "vitest"
import { ApiError, noAnswer } from "../shell/http/api-error.ts"
import { registrationError } from "./cloud/cloud-account.ts"
import { signInError } from "./login/sign-in-error.ts"
import { setupSchema } from "./setup/setup-schema.ts"

const OWNER = { company_name: "El Laurel", name: "Ana", lastname: "Ruiz", email: "ana@laurel.co" }

test.each([
  [{ password: "Ab!" }, "password", "La contraseña debe tener al menos 8 caracteres"],
  [{ password: "abcdefgh" }, "password", "Debe contener al menos una letra mayúscula"],
  [{ password: "Ébcdefgh" }, "password", "Debe contener al menos una letra mayúscula"],
  [{ password: "ABCDEF1ñ" }, "password", "Debe contener al menos una letra minúscula"],
  [{ password: "Abcdefg1" }, "password", "Debe contener al menos un carácter especial"],
  [{ password: "Abcd efg" }, "password", undefined],
  [{ company_name: "  " }, "company_name", "El nombre del negocio es requerido"],
  [{ email: " " }, "email", "El correo es requerido"],
  [{ email: "ana@laurel" }, "email", "El correo electrónico es inválido"],
  [{ confirmPassword: "" }, "confirmPassword", "Confirme la contraseña"],
  [{ name: "", confirmPassword: "Abcdefg! " }, "confirmPassword", "Las contraseñas no coinciden"],
])("a new owner with %j: %s says %s", (change, field, message) => {
  const { error } = setupSchema.safeParse({
    ...OWNER,
    password: "Abcdefg!",
    confirmPassword: "Abcdefg!",
    ...change,
  })
  expect(error?.issues.find(({ path }) => path[0] === field)?.message).toBe(message)
})

const text = "Ocurrió un error al iniciar sesión"
test.each([
  [new ApiError(401, { error: "INVALID_PASSWORD" }), { text: "La contraseña ingresada es incorrecta" }],
  [
    new ApiError(401, { error: "INVALID_PASSWORD", message: "Te queda un intento" }),
    { text: "Te queda un intento" },
  ],
  [new ApiError(401, { error: "Credenciales inválidas" }), { text, detail: "Credenciales inválidas" }],
  [noAnswer(), { text, detail: "Servidor no disponible. Verifica la conexión." }],
  [new ApiError(400, { error: "SOME_CODE" }), { text }],
  [new ApiError(502, "<html>Bad gateway</html>"), { text }],
  [new Error("bridge"), { text }],
])("a failed sign-in, %s", (failure, shown) => expect(signInError(failure)).toEqual(shown))

test.each([
  [new ApiError(409, { error: "x" }), "Este correo ya está registrado. Inicia sesión o usa otro."],
  [
    new ApiError(400, { payload: { code: "EMAIL_TAKEN" } }),
    "Este correo ya está registrado. Inicia sesión o usa otro.",
  ],
  [
    new ApiError(404, { error: "x" }),
    "El servicio de registro no está disponible en este momento. Intenta más tarde.",
  ],
  [noAnswer(), "Servidor no disponible. Verifica la conexión."],
  [new ApiError(503, ""), "No se pudo conectar a la nube. Verifica tu conexión a internet."],
  [new ApiError(500, {}), "Ocurrió un error inesperado al crear la cuenta"],
  [null, "Ocurrió un error inesperado al crear la cuenta"],
])("a failed sign-up, %s", (failure, shown) => expect(registrationError(failure)).toBe(shown))
