/*
 * Makes SKU codes and bar codes unique among products. Duplicates are separated first, because a
 * unique index cannot be built while a code repeats.
 */
import { plainSql } from "../migration.ts"

/** The oldest product keeps a shared code; the others get it with their rank, or the next free number. */
const separateDuplicates = (column: string) => `
  do $$
  declare
    duplicate record;
    suffix bigint;
  begin
    for duplicate in
      select * from (
        select id, ${column} as code, row_number() over (partition by ${column} order by id) as rank
        from products where ${column} <> ''
      ) ranked
      where rank > 1
      order by code, rank
    loop
      suffix := duplicate.rank;
      while exists (select from products where ${column} = duplicate.code || suffix) loop
        suffix := suffix + 1;
      end loop;
      update products set ${column} = duplicate.code || suffix where id = duplicate.id;
    end loop;
  end $$;`

/**
 * Three products with code A become A, A2 and A3. If another product already has A2, the second
 * gets A3 and the third moves on to A4. Empty and null codes stay outside the indexes and may
 * repeat. Going down keeps the changed codes.
 */
export const AddProductCodeUniqueIndexes1790500000000 = plainSql(
  `
  ${separateDuplicates("sku_code")}
  ${separateDuplicates("bar_code")}
  create unique index "UQ_products_sku_code" on products (sku_code) where sku_code <> '';
  create unique index "UQ_products_bar_code" on products (bar_code) where bar_code <> '';
  `,
  `drop index "UQ_products_bar_code", "UQ_products_sku_code";`,
)
