/*
 * Creates the roles table and then fills it with the system roles.
 */
import { type Migration, run } from "../migration.ts"
import { seedSystemRoles } from "../shop/system-roles.ts"

export const AddRoles1791100000000: Migration = {
  async up(tx) {
    // The unique index compares names trimmed and in lower case, so ' Cashier' and 'cashier'
    // collide, and a name of spaces alone is refused.
    await run(
      tx,
      `
      create table roles (
        id serial constraint "PK_roles" primary key,
        name text not null constraint "CHK_roles_name_not_blank" check (btrim(name) <> ''),
        color text,
        icon text,
        permissions jsonb not null default '[]',
        is_system boolean not null default false,
        is_editable boolean not null default true,
        created_at timestamptz not null default now(),
        updated_at timestamptz not null default now()
      );
      create unique index "UQ_roles_normalized_name" on roles (lower(btrim(name)));
      `,
    )
    // Needs the table from the step above, and uses the same tx to see it.
    await seedSystemRoles(tx)
  },
  down: (tx) => run(tx, `drop index "UQ_roles_normalized_name"; drop table roles;`),
}
