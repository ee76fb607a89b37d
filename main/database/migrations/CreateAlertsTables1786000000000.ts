/*
 * Creates the settings of each kind of alert and the alerts that were raised. The two tables share
 * alert_type as plain text, without a foreign key, so an alert can exist without a configuration.
 */
import { plainSql } from "../migration.ts"

/**
 * A type has at most one configuration, disabled until switched on. The signature index is not
 * unique, so the same signature may recur. Deleting a user clears read_by_id but keeps the alert.
 */
export const CreateAlertsTables1786000000000 = plainSql(
  `
  create table alert_configs (
    id serial constraint "PK_alert_configs" primary key,
    alert_type varchar(50) not null constraint "UQ_alert_configs_alert_type" unique,
    is_enabled boolean not null default false,
    check_time time not null default '07:00:00',
    params jsonb not null default '{}',
    last_run_at timestamptz,
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create table app_alerts (
    id serial constraint "PK_app_alerts" primary key,
    alert_type varchar(50) not null,
    payload jsonb not null,
    entity_signature varchar(64) not null,
    is_read boolean not null default false,
    read_at timestamptz,
    read_by_id integer constraint "FK_app_alerts_read_by" references users on delete set null,
    triggered_at timestamptz not null default now(),
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now()
  );
  create index idx_app_alerts_unread on app_alerts (alert_type, is_read, triggered_at);
  create index idx_app_alerts_signature on app_alerts (alert_type, is_read, entity_signature);
  `,
  `drop table app_alerts, alert_configs;`,
)
