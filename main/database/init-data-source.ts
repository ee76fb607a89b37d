import { type DataSource, openDataSource } from "./data-source.ts"
import { applySeeds } from "./essential-seeds.ts"
import { applyMigrations } from "./migrator.ts"

/** Opens the database and brings it, empty or older, to the state that the services expect. */
export async function initDataSource(): Promise<DataSource> {
  const dataSource = await openDataSource()
  const applied = await applyMigrations()
  console.log(
    applied.length > 0
      ? `[DB] ${applied.length} migración(es) aplicada(s): ${applied.join(", ")}`
      : "[DB] Esquema al día — sin migraciones pendientes",
  )
  await applySeeds()
  console.log("[DB] Seeds esenciales verificados")
  return dataSource
}
