/*
 * Deletes three settings; the way back inserts fixed values, not the former ones, and keeps keys
 * that exist.
 */
import { plainSql } from "../migration.ts"

export const CleanLegacyAppSettings1785000000000 = plainSql(
  `delete from app_settings where key in ('mode_red', 'is_server', 'server_ip');`,
  `
  insert into app_settings (key, value) values ('mode_red', 'false'), ('is_server', 'true'), ('server_ip', '')
  on conflict (key) do nothing;
  `,
)
