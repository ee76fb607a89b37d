/*
 * Creates the table of money returned on purchases and fills it from the purchase and carrier
 * payments already stored. One subquery serves both: it adds up a purchase's payments day by day
 * and subtracts what its credit counts as paid, and whatever lies beyond becomes a refund.
 */
import { plainSql } from "../migration.ts"

/** Money that came back was known only by what a credit lacked of its payments. The days keep the sums they had by that. */
const standing = (payments: string, purchase: string) => `(
    select purchase.id as purchase_id, payment.amount, payment.payment_method::text, payment.created_at,
      sum(payment.amount) over (
        partition by purchase.id
        order by (payment.created_at at time zone 'America/Bogota')::date, payment.id desc
      ) - case when purchase.is_deleted then 0 else credit.paid_amount end as beyond
    from ${payments} payment ${purchase}
  )`

/**
 * With 70 counted as paid and payments of 50, 60 and 20 on three days, beyond is -20, 40 and 60,
 * so the refunds are 40 and 20, dated like those payments. A deleted purchase counts 0 as paid,
 * which refunds its payments in full. Without a credit, beyond is null and no row arises unless
 * the purchase is deleted.
 */
export const AddPurchaseRefunds1793400000000 = plainSql(
  `
  create table purchase_refunds (
    id serial constraint "PK_purchase_refunds" primary key,
    purchase_id integer not null constraint "FK_purchase_refunds_purchase" references purchases on delete cascade,
    is_freight boolean not null,
    payment_method payment_method not null,
    amount numeric(15,2) not null constraint "CK_purchase_refunds_amount_positive" check (amount > 0),
    created_at timestamptz not null default now()
  );
  create index idx_purchase_refunds_purchase on purchase_refunds (purchase_id);
  create index idx_purchase_refunds_created on purchase_refunds (created_at);

  insert into purchase_refunds (purchase_id, is_freight, payment_method, amount, created_at)
  select purchase_id, false, payment_method::payment_method, least(amount, beyond), created_at
  from ${standing(
    "purchase_payments",
    `join purchases purchase on purchase.id = payment.purchase_id
      left join purchase_credits credit on credit.purchase_id = purchase.id`,
  )} paid
  where beyond > 0 and amount > 0
  union all
  select purchase_id, true, (case payment_method when 'BANK' then 'TRANSFER' else 'CASH' end)::payment_method,
    least(amount, beyond), created_at
  from ${standing(
    "carrier_payments",
    `join carrier_credits credit on credit.id = payment.carrier_credit_id
      join purchases purchase on purchase.id = credit.purchase_id`,
  )} paid
  where beyond > 0 and amount > 0;
  `,
  `drop table purchase_refunds;`,
)
