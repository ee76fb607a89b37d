/*
 * Creates two linked histories: one of product costs before and after a change, and one of what
 * that did to the profit and margin of sale prices. A price row refers to its cost row through
 * cost_history_id.
 */
import { plainSql } from "../migration.ts"

/**
 * The cost table has to come first because price rows refer to it. Deleting a product removes its
 * rows from both, deleting a cost row removes the price rows that hang on it, and deleting a
 * purchase keeps the cost row with purchase_id null.
 */
export const AddProductCostAndPriceHistory1788700000000 = plainSql(
  `
  create table product_cost_history (
    id serial primary key,
    product_id integer not null references products on delete cascade,
    purchase_id integer references purchases on delete set null,
    event_type varchar(16) not null,
    derived_from varchar(16) not null,
    cost_before numeric(14,4) not null,
    cost_after numeric(14,4) not null,
    change_pct numeric(9,4),
    created_at timestamptz not null default now(),
    created_by_id integer
  );
  create index idx_pch_product_created on product_cost_history (product_id, created_at desc);
  create index idx_pch_purchase on product_cost_history (purchase_id);
  create table product_price_history (
    id serial primary key,
    product_price_id integer not null references product_prices on delete cascade,
    product_id integer not null references products on delete cascade,
    cost_history_id integer not null references product_cost_history on delete cascade,
    sale_price numeric(14,2) not null,
    profit_before numeric(14,4) not null,
    margin_before numeric(9,4) not null,
    profit_after numeric(14,4) not null,
    margin_after numeric(9,4) not null,
    created_at timestamptz not null default now()
  );
  create index idx_pph_price_created on product_price_history (product_price_id, created_at desc);
  create index idx_pph_cost_history on product_price_history (cost_history_id);
  `,
  `drop table product_price_history, product_cost_history;`,
)
