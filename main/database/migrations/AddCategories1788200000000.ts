/*
 * Creates categories and lets a product belong to one. Deleting a category leaves its products
 * without one instead of deleting them. Going back, `category_id` goes first, because its foreign
 * key would stop the table from being dropped.
 */
import { plainSql } from "../migration.ts"

export const AddCategories1788200000000 = plainSql(
  `
  create table categories (
    id serial primary key,
    name text not null constraint "UQ_categories_name" unique,
    is_archived boolean not null default false,
    created_by text not null,
    created_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create index "IDX_categories_active_name" on categories (name) where not is_archived;
  alter table products add category_id integer references categories on delete set null;
  create index "IDX_products_category" on products (category_id) where category_id is not null;
  `,
  `
  alter table products drop category_id;
  drop table categories;
  `,
)
