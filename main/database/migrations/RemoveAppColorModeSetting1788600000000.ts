import { plainSql } from "../migration.ts"

export const RemoveAppColorModeSetting1788600000000 = plainSql(
  `delete from app_settings where key = 'app_color_mode';`,
  `
  insert into app_settings (key, value) values ('app_color_mode', 'white') on conflict (key) do nothing;
  `,
)
