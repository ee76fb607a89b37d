import { sql } from "kysely"
import { type Migration, run } from "../migration.ts"

export const AllowPriceLevelDeleteKeepingHistory1792700000000: Migration = {
  up: (tx) =>
    run(
      tx,
      `
      do $$
      declare
        key_name name;
      begin
        select conname into key_name
        from pg_constraint join pg_attribute on attrelid = conrelid and array[attnum] = conkey
        where conrelid = 'product_price_history'::regclass and contype = 'f' and attname = 'product_price_id';
        if found then
          execute format('alter table product_price_history drop constraint %I', key_name);
        end if;
      end $$;
      alter table product_price_history
        alter product_price_id drop not null,
        add constraint fk_pph_product_price_id
          foreign key (product_price_id) references product_prices on delete set null;
      `,
    ),
  async down(tx) {
    const { rows } = await sql<{ count: number }>`
      select count(*) from product_price_history where product_price_id is null`.execute(tx)
    const count = rows[0]!.count
    if (count > 0) {
      throw new Error(
        `No se puede revertir: hay ${count} snapshots en product_price_history con product_price_id NULL (niveles de precio eliminados). Restaurar el NOT NULL y el ON DELETE CASCADE exigiría borrarlos y eso destruiría histórico.`,
      )
    }
    await run(
      tx,
      `
      alter table product_price_history
        drop constraint fk_pph_product_price_id,
        alter product_price_id set not null,
        add constraint fk_pph_product_price_id
          foreign key (product_price_id) references product_prices on delete cascade;
      `,
    )
  },
}
