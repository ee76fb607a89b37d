/*
 * Links employees to rows in users and gives the cash register a base amount that cannot be
 * negative. The columns come first, then an account is made for each employee who qualifies and
 * has no link yet.
 */
import { sql } from "kysely"
import { type Migration, run } from "../migration.ts"
import { buildSyntheticEmail } from "../shop/synthetic-email.ts"

interface Unlinked {
  id: number
  name: string
  username: string
  password: string
}

/** Employees who may sign in get an account of their own, which their cash register can belong to. */
export const EmployeeUserLinkAndCashBase1789000000000: Migration = {
  async up(tx) {
    await run(
      tx,
      `
      alter table employees
        add column if not exists user_id integer,
        add constraint "FK_employees_user" foreign key (user_id) references users on delete set null;
      create unique index "UQ_employees_user_id" on employees (user_id) where user_id is not null;
      alter table cash_register
        add column if not exists base_amount numeric(15,2) not null default 0,
        add constraint "CHK_cash_register_base_non_negative" check (base_amount >= 0);
      `,
    )
    // A null username or password also fails the comparison with '', so both are strings as
    // Unlinked declares.
    const { rows } = await sql<Unlinked>`
      select id, name, username, password from employees
      where login_enabled and username <> '' and password <> '' and not is_archived and user_id is null
      order by id`.execute(tx)
    for (const employee of rows) {
      const email = buildSyntheticEmail(employee.username)
      await sql`
        insert into users (name, lastname, email, password, type)
        values (${employee.name}, '', ${email}, ${employee.password}, 'employee')
        on conflict (email) do nothing`.execute(tx)
      // Looking the id up by email works for a new account and for one that already had the email,
      // where the insert did nothing.
      await sql`
        update employees set user_id = (select id from users where email = ${email})
        where id = ${employee.id}`.execute(tx)
    }
  },
  // Accounts made on the way up remain in users; just the link to them goes.
  down: (tx) =>
    run(
      tx,
      `
      alter table cash_register drop base_amount;
      drop index "UQ_employees_user_id";
      alter table employees drop constraint "FK_employees_user", drop user_id;
      `,
    ),
}
