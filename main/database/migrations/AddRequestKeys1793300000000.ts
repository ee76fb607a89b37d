/*
 * Creates a table that holds a request key at most once, together with its content.
 */
import { plainSql } from "../migration.ts"

export const AddRequestKeys1793300000000 = plainSql(
  `
  create table if not exists request_keys (
    key varchar(64) primary key,
    content text not null,
    created_at timestamptz not null default now()
  );`,
  `drop table if exists request_keys;`,
)
