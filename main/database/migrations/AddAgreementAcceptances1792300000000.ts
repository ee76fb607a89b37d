/*
 * Records which agreements a user accepted for an account. The unique index leaves one row for
 * each user, account and agreement, so accepting a newer version can't add a second row beside the
 * first.
 */
import { plainSql } from "../migration.ts"

export const AddAgreementAcceptances1792300000000 = plainSql(
  `
  create table if not exists agreement_acceptances (
    id serial constraint "PK_agreement_acceptances" primary key,
    user_id integer not null,
    account text not null,
    agreement_key text not null,
    version integer not null default 1,
    created_by text,
    accepted_at timestamptz not null default now()
  );
  create index if not exists idx_agreement_acceptances_user on agreement_acceptances (user_id, account);
  create unique index if not exists "UQ_agreement_acceptances_user_agreement"
    on agreement_acceptances (user_id, account, agreement_key);
  `,
  `drop table agreement_acceptances;`,
)
