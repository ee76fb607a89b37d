/*
 * Builds the base schema of the shop: people, settings, products, money accounts, sales with their
 * corrections, and the cash register. Enum types come first, then tables in an order where each
 * foreign key points to a table that already exists, which is why cash_register_log closes the
 * list. A sale is the centre of its group: its lines, payments, credit and credit notes hang from
 * it and are deleted with it, unless a correction source holds on to a note. The two name lists
 * serve the way back alone, which joins them into one drop for the tables and one for the types.
 */
import { plainSql } from "../migration.ts"

/**
 * Their order does not matter, although banks stands before sale_payments, which refers to it:
 * Postgres drops the tables of one statement together and accepts references among them. There is
 * no cascade, so a table outside the list with a foreign key to one inside makes the whole drop
 * fail. carriers-related tables and purchase_payments refer to banks, for example, so the
 * migrations that create them have to be reverted before this one. A table added to the schema
 * below needs its name here as well, or it would stay behind and could block the drop.
 */
const tables = [
  "app_settings",
  "companies",
  "customers",
  "correction_sources",
  "credit_notes",
  "credit_note_lines",
  "sale_invoice_lines",
  "banks",
  "sale_payments",
  "sale_credits",
  "sale_invoices",
  "cash_register_log",
  "cash_register",
  "users",
  "ticket_settings",
  "wallets",
  "product_prices",
  "products",
  "packagings",
  "employees",
  "expenses",
  "financial_movements",
]

/**
 * Dropped after the tables, since a type cannot go while a column uses it. That holds for later
 * tables too: carrier_credits and purchase_credits both use credit_status, so they must be gone by
 * then. The names go into the statement unquoted, as do those of the tables, so they have to be
 * plain lowercase identifiers. Values sort in the order they are declared, not by alphabet:
 * PENDING comes before PARTIAL, and PARTIAL before PAID.
 */
const enumTypes = [
  "person_type",
  "note_type",
  "operation_type",
  "account_type",
  "payment_method",
  "credit_status",
  "ticket_type",
  "user_type",
  "ticket_setting_type",
  "product_type",
  "movement_type",
  "movement_concept",
]

/**
 * Sale lines copy name, cost and price and hold item_id without a foreign key, so changing or
 * deleting a product leaves past sales as they were. In the same way customer_name and bank_name
 * outlive the customer and the bank, whose ids become null. The source_type and source_id pairs
 * have no foreign key either, as they can point to different tables. Money keeps two decimals and
 * quantities four: 0.33335 is stored as 0.3334, and an amount of 10^13 or more is refused.
 * sale_number and uuid are unique but may be null in many rows.
 */
export const InitialSchema1777224203982 = plainSql(
  `
  create type person_type as enum ('INDIVIDUAL', 'COMPANY');
  create type note_type as enum ('CREDIT', 'DEBIT');
  create type operation_type as enum ('FULL_VOID', 'PARTIAL_VOID', 'ADDITION');
  create type account_type as enum ('savings', 'checking');
  create type payment_method as enum ('CASH', 'TRANSFER', 'CREDIT');
  create type credit_status as enum ('PENDING', 'PARTIAL', 'PAID');
  create type ticket_type as enum ('ORDER', 'SALE');
  create type user_type as enum ('employee', 'manager', 'owner', 'superadmin');
  create type ticket_setting_type as enum ('ORDER', 'SALE', 'CREDIT_NOTE', 'DEBIT_NOTE');
  create type product_type as enum ('SIMPLE', 'COMBO');
  create type movement_type as enum ('INCOME', 'EXPENSE', 'TRANSFER');
  create type movement_concept as enum (
    'INITIAL_BALANCE', 'SALE_PAYMENT', 'CASH_REGISTER_CLOSE', 'TRANSFER', 'PURCHASE_PAYMENT', 'EXPENSE_PAYMENT',
    'TAX_PAYMENT', 'PAYROLL', 'REFUND', 'ADJUSTMENT', 'OTHER'
  );

  create table users (
    id serial primary key,
    name text not null,
    lastname text not null,
    email text not null unique,
    password text not null,
    type user_type not null,
    balance numeric(15,2) not null default 0,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table companies (
    id serial primary key,
    name text not null,
    owner_id integer not null references users on delete cascade,
    balance numeric(15,2) not null default 0,
    document_number text,
    address text,
    email text,
    phone_number text,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table employees (
    id serial primary key,
    name text not null,
    phone text,
    email text,
    address text,
    login_enabled boolean not null default false,
    username text unique,
    password text,
    is_archived boolean not null default false,
    created_by text not null,
    created_by_id integer not null,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table customers (
    id serial primary key,
    person_type person_type not null default 'INDIVIDUAL',
    name text not null,
    email text,
    phone text,
    doc_number text,
    address text,
    balance numeric(15,2) not null default 0,
    created_by text not null,
    created_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table app_settings (
    id serial primary key,
    key text not null unique,
    value text not null,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table ticket_settings (
    id serial primary key,
    prefix text not null unique,
    current_number integer not null default 1,
    ticket_type ticket_setting_type not null,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );

  create table packagings (
    id serial primary key,
    name text not null,
    value numeric(15,2) not null,
    is_archived boolean not null default false,
    created_by text not null,
    created_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table products (
    id serial primary key,
    name text not null unique,
    bar_code text,
    sku_code text,
    description text,
    stock numeric(15,4) not null default 0,
    cost numeric(15,2) not null default 0,
    product_type product_type not null default 'SIMPLE',
    parent_id integer references products on delete restrict,
    packaging_id integer references packagings on delete set null,
    hash text,
    show_in_pos boolean not null default true,
    archived boolean not null default false,
    created_by text not null,
    updated_by text,
    created_by_id integer,
    updated_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table product_prices (
    id serial primary key,
    product_id integer not null references products on delete cascade,
    sale_price numeric(15,2) not null,
    profit numeric(15,2) not null default 0,
    margin numeric(15,4) not null default 0,
    created_by text not null,
    created_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );

  create table banks (
    id serial primary key,
    name text not null,
    account_number text not null,
    account_type account_type not null default 'savings',
    balance numeric(15,2) not null default 0,
    available_in_pos boolean not null default false,
    is_archived boolean not null default false,
    created_by text not null,
    created_by_id integer not null,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now(),
    unique (name, account_number)
  );
  create table wallets (
    id serial primary key,
    name text not null unique,
    balance numeric(15,2) not null default 0,
    is_archived boolean not null default false,
    created_by text not null,
    created_by_id integer not null,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table financial_movements (
    id serial primary key,
    amount numeric(15,2) not null,
    movement_type movement_type not null,
    concept movement_concept not null,
    description text,
    source_type text,
    source_id integer,
    destination_type text,
    destination_id integer,
    reference_code text,
    created_by text not null,
    created_by_id integer not null,
    created_at timestamptz not null default now()
  );
  create table expenses (
    id serial primary key,
    amount numeric(15,2) not null,
    description text not null,
    source_type text not null,
    source_id integer not null,
    source_name text,
    is_archived boolean not null default false,
    created_by text not null,
    created_by_id integer not null,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );

  create table sale_invoices (
    id serial primary key,
    ticket_type ticket_type not null,
    ticket_number text not null unique,
    total numeric(15,2) not null,
    cost numeric(15,2) not null,
    profit numeric(15,2) not null,
    margin numeric(15,4) not null,
    customer_id integer references customers on delete set null,
    customer_name text,
    created_by text,
    created_by_id integer,
    sale_number text unique,
    is_deleted boolean not null default false,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table sale_invoice_lines (
    id serial primary key,
    invoice_id integer not null references sale_invoices on delete cascade,
    item_id integer not null,
    name text not null,
    cost numeric(15,2) not null,
    price numeric(15,2) not null,
    quantity numeric(15,4) not null,
    total numeric(15,2) not null,
    profit numeric(15,2) not null,
    margin numeric(15,4) not null,
    price_mode text not null,
    price_position integer,
    created_at timestamptz not null default now()
  );
  create table sale_payments (
    id serial primary key,
    invoice_id integer not null references sale_invoices on delete cascade,
    payment_method payment_method not null,
    amount_due numeric(15,2) not null,
    amount_paid numeric(15,2) not null,
    change_amount numeric(15,2) not null default 0,
    created_by text,
    created_by_id integer,
    bank_id integer references banks on delete set null,
    bank_name text,
    offline_created_at timestamptz,
    created_at timestamptz not null default now(),
    uuid text unique
  );
  create table sale_credits (
    id serial primary key,
    invoice_id integer not null unique references sale_invoices on delete cascade,
    total_amount numeric(15,2) not null,
    paid_amount numeric(15,2) not null default 0,
    balance numeric(15,2) not null,
    due_date date not null,
    status credit_status not null default 'PENDING',
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table credit_notes (
    id serial primary key,
    note_number text not null unique,
    note_type note_type not null,
    operation_type operation_type not null,
    original_invoice_id integer not null references sale_invoices on delete cascade,
    total numeric(15,2) not null,
    reason text,
    created_by text,
    created_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table credit_note_lines (
    id serial primary key,
    credit_note_id integer not null references credit_notes on delete cascade,
    original_line_id integer references sale_invoice_lines on delete set null,
    item_id integer not null,
    name text not null,
    cost numeric(15,2) not null,
    price numeric(15,2) not null,
    quantity numeric(15,4) not null,
    total numeric(15,2) not null,
    created_at timestamptz not null default now()
  );
  create table correction_sources (
    id serial primary key,
    credit_note_id integer not null unique references credit_notes on delete restrict,
    source_type text not null,
    source_id integer not null,
    source_name text not null,
    created_by text,
    created_by_id integer,
    created_at timestamptz not null default now()
  );

  create table cash_register (
    id serial primary key,
    balance numeric(15,2) not null default 0,
    user_id integer references users on delete set null,
    opened_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table cash_register_log (
    id serial primary key,
    cash_register_id integer not null references cash_register on delete restrict,
    movement_type text not null,
    direction text not null,
    amount numeric(15,2) not null,
    affects_balance boolean not null default true,
    invoice_id integer references sale_invoices on delete set null,
    payment_id integer references sale_payments on delete set null,
    credit_note_id integer references credit_notes on delete set null,
    is_credit_related boolean not null default false,
    description text,
    created_by text,
    created_by_id integer,
    created_at timestamptz not null default now()
  );
  `,
  `drop table ${tables.join(", ")}; drop type ${enumTypes.join(", ")};`,
)
