/*
 * Stores the recipe of a combo as one row per component, with a quantity above zero; a product
 * can't be its own component or appear twice in one combo. Deleting the combo deletes its recipe,
 * while a product that some combo uses can't be deleted until it leaves that recipe.
 */
import { plainSql } from "../migration.ts"

export const AddComboComponents1792400000000 = plainSql(
  `
  create table if not exists combo_components (
    id serial primary key,
    combo_product_id integer not null references products on delete cascade on update cascade,
    component_product_id integer not null references products on delete restrict on update cascade,
    quantity numeric(15,4) not null constraint chk_combo_components_quantity_positive check (quantity > 0),
    created_at timestamptz not null default now(),
    updated_at timestamptz not null default now(),
    constraint chk_combo_components_not_self check (combo_product_id <> component_product_id),
    constraint "UQ_combo_components_combo_component" unique (combo_product_id, component_product_id)
  );
  create index if not exists idx_combo_components_combo on combo_components (combo_product_id);
  create index if not exists idx_combo_components_component on combo_components (component_product_id);
  `,
  `drop table combo_components;`,
)
