/** Mirror accounts are found by this address: it never changes once an installation has employees. */
const MIRROR_ACCOUNT_DOMAIN = "empleados.tendalix.local"

/** The address under which an employee who may sign in stands among the accounts. */
export function buildSyntheticEmail(username: string): string {
  return `${username}@${MIRROR_ACCOUNT_DOMAIN}`
}
