import { sql } from "kysely"

/**
 * What the person behind an account is called today, in a query that joins `employees` to `users`. An employee's
 * account keeps the name of its first day.
 */
export const PERSON_NAME = sql<string>`coalesce(employees.name, btrim(concat(users.name, ' ', users.lastname)))`
