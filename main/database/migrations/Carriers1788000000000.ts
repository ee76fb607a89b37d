/*
 * Adds carriers, the transport data of a purchase, and the debt and payments that follow from it.
 * A purchase names its carrier and has at most one carrier credit; that credit takes many
 * payments, and each payment points to a financial movement of its own. Deleting a purchase
 * cascades through its credit to the payments, while the movements stay. A carrier cannot be
 * deleted as long as a purchase or a credit refers to it. The way back follows the references in
 * reverse: payments and credits, the purchase columns, the carriers, and last the enum.
 */
import { plainSql } from "../migration.ts"

/**
 * The columns of purchases are guarded against existing already, and the duplicate_object blocks
 * do the same for constraints, which have no "if not exists". Existing purchases get a
 * transport_cost of 0, while total_kilos stays null, which its check accepts. The source check
 * wants bank_id just for BANK, wallet_id just for WALLET and neither for CASH. Deleting a bank
 * would null the bank_id of its BANK payments, so the check makes that delete fail; wallets behave
 * alike. A method added to the enum needs a branch here too, since a case without a match gives
 * null and passes.
 */
export const Carriers1788000000000 = plainSql(
  `
  create type carrier_payment_method as enum ('CASH', 'BANK', 'WALLET');
  create table carriers (
    id serial constraint "PK_carriers" primary key,
    name text not null,
    identification text,
    phone text,
    email text,
    notes text,
    is_archived boolean not null default false,
    created_by text,
    created_by_id integer,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create index "IDX_carriers_active_name" on carriers (name) where not is_archived;

  alter table purchases
    add column if not exists carrier_id integer,
    add column if not exists transport_cost numeric(15,2) not null default 0,
    add column if not exists total_kilos numeric(12,3);
  do $$ begin
    alter table purchases add constraint "FK_purchases_carrier"
      foreign key (carrier_id) references carriers on delete restrict;
  exception when duplicate_object then null;
  end $$;
  do $$ begin
    alter table purchases add constraint "CK_purchases_transport_cost_nonneg" check (transport_cost >= 0);
  exception when duplicate_object then null;
  end $$;
  do $$ begin
    alter table purchases add constraint "CK_purchases_total_kilos_nonneg" check (total_kilos >= 0);
  exception when duplicate_object then null;
  end $$;
  create index "IDX_purchases_carrier" on purchases (carrier_id) where carrier_id is not null;

  create table carrier_credits (
    id serial constraint "PK_carrier_credits" primary key,
    carrier_id integer not null constraint "FK_carrier_credits_carrier" references carriers on delete restrict,
    purchase_id integer not null
      constraint "UQ_carrier_credits_purchase_id" unique
      constraint "FK_carrier_credits_purchase" references purchases on delete cascade,
    total numeric(15,2) not null constraint "CK_carrier_credits_total_nonneg" check (total >= 0),
    paid_amount numeric(15,2) not null default 0 constraint "CK_carrier_credits_paid_nonneg" check (paid_amount >= 0),
    balance numeric(15,2) not null constraint "CK_carrier_credits_balance_nonneg" check (balance >= 0),
    status credit_status not null default 'PENDING',
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now(),
    constraint "CK_carrier_credits_paid_lte_total" check (paid_amount <= total)
  );
  create index "IDX_carrier_credits_carrier" on carrier_credits (carrier_id);
  create index "IDX_carrier_credits_pending_status" on carrier_credits (status) where status <> 'PAID';

  create table carrier_payments (
    id serial constraint "PK_carrier_payments" primary key,
    carrier_credit_id integer not null
      constraint "FK_carrier_payments_credit" references carrier_credits on delete cascade,
    amount numeric(15,2) not null constraint "CK_carrier_payments_amount_positive" check (amount > 0),
    payment_method carrier_payment_method not null,
    bank_id integer constraint "FK_carrier_payments_bank" references banks on delete set null,
    wallet_id integer constraint "FK_carrier_payments_wallet" references wallets on delete set null,
    financial_movement_id integer not null
      constraint "UQ_carrier_payments_financial_movement" unique
      constraint "FK_carrier_payments_financial_movement" references financial_movements on delete restrict,
    description text,
    created_by text,
    created_by_id integer,
    created_at timestamptz not null default now(),
    constraint "CK_carrier_payments_source_consistency" check (
      case payment_method
        when 'CASH' then bank_id is null and wallet_id is null
        when 'BANK' then bank_id is not null and wallet_id is null
        when 'WALLET' then wallet_id is not null and bank_id is null
      end
    )
  );
  create index "IDX_carrier_payments_credit" on carrier_payments (carrier_credit_id);
  create index "IDX_carrier_payments_bank" on carrier_payments (bank_id);
  create index "IDX_carrier_payments_wallet" on carrier_payments (wallet_id);
  create index "IDX_carrier_payments_created_at" on carrier_payments (created_at);
  `,
  `
  drop table carrier_payments, carrier_credits;
  alter table purchases drop total_kilos, drop transport_cost, drop carrier_id;
  drop table carriers;
  drop type carrier_payment_method;
  `,
)
