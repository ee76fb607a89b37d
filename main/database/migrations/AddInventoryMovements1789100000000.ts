/*
 * Creates the log of stock movements, each with its product, direction, reason and the stock
 * before and after.
 */
import { plainSql } from "../migration.ts"

/**
 * The quantity is above 0 both ways, so only the direction tells a rise from a fall: taking 3 from
 * 10 is OUT with quantity 3, 10 before and 7 after. A product that has movements cannot be
 * deleted. A new reason needs the check widened first.
 */
export const AddInventoryMovements1789100000000 = plainSql(
  `
  create table inventory_movements (
    id serial primary key,
    product_id integer not null references products on delete restrict,
    direction varchar(8) not null check (direction in ('IN', 'OUT')),
    quantity numeric(15,4) not null check (quantity > 0),
    reason varchar(24) not null check (reason in (
      'SALE', 'SALE_EDIT_CREDIT', 'SALE_EDIT_DEBIT', 'SALE_VOID', 'PURCHASE_RECEIVE', 'PURCHASE_EDIT',
      'PURCHASE_ARCHIVE', 'MANUAL_ADJUSTMENT', 'BULK_IMPORT', 'INITIAL_LOAD'
    )),
    stock_before numeric(15,4) not null,
    stock_after numeric(15,4) not null,
    reference_type varchar(24),
    reference_id integer,
    reference_code varchar(64),
    description text,
    created_by varchar(255),
    created_by_id integer,
    created_at timestamptz not null default now()
  );
  create index idx_im_product_created on inventory_movements (product_id, created_at desc);
  create index idx_im_reason_created on inventory_movements (reason, created_at desc);
  create index idx_im_reference on inventory_movements (reference_type, reference_id) where reference_id is not null;
  `,
  `drop table inventory_movements;`,
)
