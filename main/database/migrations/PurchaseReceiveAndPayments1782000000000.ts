/*
 * Turns the two purchase states into PENDING and RECEIVED, records who received a purchase and
 * when, and adds its credit and payments. A purchase has at most one credit and any number of
 * payments; both refer to the purchase, not to each other, and are deleted with it.
 */
import { plainSql } from "../migration.ts"

/**
 * Renaming an enum value changes no rows: a purchase stored as ORDER simply reads as PENDING. The
 * default is set after the renaming in both directions, because the name it uses does not exist
 * before. PURCHASE_PAYMENT stays in ticket_setting_type on the way back, so adding it again needs
 * "if not exists".
 */
export const PurchaseReceiveAndPayments1782000000000 = plainSql(
  `
  alter type purchase_status rename value 'ORDER' to 'PENDING';
  alter type purchase_status rename value 'PURCHASE' to 'RECEIVED';
  alter table purchases
    alter status set default 'PENDING',
    add carrier_name text,
    add received_by text,
    add received_at timestamptz;
  alter type ticket_setting_type add value if not exists 'PURCHASE_PAYMENT';
  create table purchase_credits (
    id serial constraint "PK_purchase_credits" primary key,
    purchase_id integer not null
      constraint "UQ_purchase_credits_purchase_id" unique
      constraint "FK_purchase_credits_purchase" references purchases on delete cascade,
    total_amount numeric(15,2) not null,
    paid_amount numeric(15,2) not null default 0,
    balance numeric(15,2) not null,
    status credit_status not null default 'PENDING',
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table purchase_payments (
    id serial constraint "PK_purchase_payments" primary key,
    purchase_id integer not null constraint "FK_purchase_payments_purchase" references purchases on delete cascade,
    payment_number text not null constraint "UQ_purchase_payments_payment_number" unique,
    payment_method payment_method not null,
    amount numeric(15,2) not null,
    bank_id integer constraint "FK_purchase_payments_bank" references banks on delete set null,
    bank_name text,
    notes text,
    created_by text,
    created_by_id integer,
    uuid text constraint "UQ_purchase_payments_uuid" unique,
    created_at timestamptz not null default now()
  );
  `,
  `
  drop table purchase_payments, purchase_credits;
  alter table purchases drop received_at, drop received_by, drop carrier_name;
  alter type purchase_status rename value 'PENDING' to 'ORDER';
  alter type purchase_status rename value 'RECEIVED' to 'PURCHASE';
  alter table purchases alter status set default 'ORDER';
  `,
)
