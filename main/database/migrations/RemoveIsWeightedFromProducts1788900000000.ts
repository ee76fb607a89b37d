import { plainSql } from "../migration.ts"

export const RemoveIsWeightedFromProducts1788900000000 = plainSql(
  `alter table products drop column if exists is_weighted;`,
  `alter table products add is_weighted boolean not null default true;`,
)
