import { plainSql } from "../migration.ts"

/** A combo that was stored before recipes existed has none: it sells as a simple product from here on. */
export const DegradeRecipelessCombos1792500000000 = plainSql(
  `
  update products set product_type = 'SIMPLE'
  where product_type = 'COMBO'
    and not exists (select from combo_components where combo_product_id = products.id);
  `,
  "",
)
