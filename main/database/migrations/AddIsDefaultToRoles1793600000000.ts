import { plainSql } from "../migration.ts"

/**
 * Until now the role for whoever is let in without one went by its name, and a shop that renamed it gave away more
 * rights. Where it was renamed, its place tells: the factory made it after the administrator's and the cashier's.
 */
export const AddIsDefaultToRoles1793600000000 = plainSql(
  `alter table roles add is_default boolean not null default false;
  update roles set is_default = true where id = (
    select id
    from (
      select id, is_system, lower(btrim(name)) as name, row_number() over (partition by is_system order by id) as place
      from roles
    ) role
    where name = 'vendedor' or (is_system and place > 2 and name <> 'inventarista')
    order by is_system desc, name = 'vendedor' desc, id desc
    limit 1
  )`,
  "alter table roles drop is_default",
)
