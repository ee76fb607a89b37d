/*
 * Edits the catalogue's name and its two switches, and saves them together. What is typed passes
 * through `normalizeSlug`, and the result drives the availability check, the preview of the link
 * and the comparison with the stored company. Saving is possible only when something differs and,
 * if the catalogue is to be public, when the name is known to be usable. A company record that
 * arrives later is followed by the form.
 */
import { Layers, Save, Store } from "lucide-react"
import { type ComponentProps, useEffect, useEffectEvent, useState } from "react"
import { FormProvider } from "react-hook-form"
import { z } from "zod"
import type { CompanyRecord } from "../../../common/access/business.ts"
import { SwitchField } from "../../shell/forms/form-fields.tsx"
import { useRecordForm } from "../../shell/forms/record-form.tsx"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field, useFieldControl } from "../../shell/kit/fields/field.tsx"
import { getCompany } from "../../shell/profile/company-features.ts"
import { SettingsCard } from "../settings-card.tsx"
import { catalogUrl, extractError, normalizeSlug, updateCatalogSettings } from "./catalogue-service.ts"
import { SlugStatusLine, useSlugStatus } from "./slug-status.tsx"

/**
 * An address that doesn't begin with a scheme comes back unchanged.
 */
const withoutScheme = (address: string) => address.replace(/^\w+:\/\//, "")

const catalogueSchema = z.object({
  slug: z.string(),
  catalog_enabled: z.boolean(),
  catalog_group_by_category: z.boolean(),
})

/**
 * A missing name becomes "" and a missing switch false, so that stored and typed values can be
 * compared directly.
 */
const toValues = (company: CompanyRecord) => ({
  slug: company.catalog_slug ?? "",
  catalog_enabled: company.catalog_enabled ?? false,
  catalog_group_by_category: company.catalog_group_by_category ?? false,
})

/** The catalogue's name, and whether and how it is published. */
export function CatalogueForm({ company }: { company: CompanyRecord }) {
  // Taken from the prop at each render, so a fresh record moves the point of comparison too.
  const saved = toValues(company)
  const record = { stored: company, read: getCompany }
  const { form, save: send, fill, follow } = useRecordForm(record, { schema: catalogueSchema, toValues })
  // What is saved elsewhere shows here too.
  const followCompany = useEffectEvent(() => void follow(company))
  // Runs again only for another `company` object; the effect event lets it use the latest `follow`
  // without depending on it.
  useEffect(() => followCompany(), [company])
  const { isSubmitting } = form.formState
  // Watches all the fields, so each keystroke renders again and updates the slug, its status and
  // the hints.
  const typed = form.watch()
  // Everything below judges this form of the name, not the typed one: "Don José" is checked as
  // "donjose".
  const slug = normalizeSlug(typed.slug)
  const status = useSlugStatus(slug, saved.slug)
  const [problem, setProblem] = useState<string>()

  // Typing "El Laurel" over a saved "ellaurel" is no change, because the normalized names are
  // compared.
  const isChanged =
    slug !== saved.slug ||
    typed.catalog_enabled !== saved.catalog_enabled ||
    typed.catalog_group_by_category !== saved.catalog_group_by_category
  // A name that is empty, still being checked, refused or unchecked doesn't count. The submit
  // button asks for this only while the publish switch is on.
  const canPublish = status.is === "ok" || status.is === "current"
  // Goes by what is stored, so moving the switch doesn't turn the card's tone before it is saved.
  const isPublic = saved.catalog_enabled && saved.slug !== ""

  // `fill` is reached only when `send` resolves. On a failure the message goes to `problem` and
  // `fill` is skipped.
  const save = form.handleSubmit(async (values) => {
    setProblem(undefined)
    try {
      fill(
        await send(values, async (values, stored) => {
          // Awaited first: if the service refuses, no merged record is returned.
          await updateCatalogSettings(values)
          // The form's `slug` is `catalog_slug` in the record, so it is taken out before the
          // switches are spread over the stored company.
          const { slug, ...switches } = values
          return { ...stored, ...switches, catalog_slug: normalizeSlug(slug) }
        }),
      )
    } catch (failure) {
      setProblem(extractError(failure))
    }
  })

  return (
    <SettingsCard
      icon={Store}
      eyebrow="Catálogo web"
      title="Catálogo público de tu negocio"
      description="Publica una página con tus productos y precios para compartir con tus clientes. Elige un nombre de usuario único para tu enlace."
      tone={isPublic ? "good" : "off"}
    >
      <FormProvider {...form}>
        <form noValidate onSubmit={save} className="settings-form">
          <Field
            label="Nombre de usuario del catálogo"
            error={"reason" in status && <SlugStatusLine status={status} />}
            hint={<SlugStatusLine status={status} />}
            className="slug-field"
          >
            <SlugInput readOnly={isSubmitting} {...form.register("slug")} />
          </Field>
          {slug !== "" && slug !== typed.slug && (
            <p className="quiet text-sm">
              Se guardará como <strong>{slug}</strong> (una sola palabra, sin mayúsculas ni símbolos).
            </p>
          )}
          <SwitchField
            name="catalog_enabled"
            title="Publicar catálogo"
            hint={
              typed.catalog_enabled
                ? "Tu catálogo está visible para quien tenga el enlace."
                : "Tu catálogo está oculto. Nadie puede verlo todavía."
            }
            disabled={isSubmitting}
          />
          <SwitchField
            name="catalog_group_by_category"
            title={
              <span className="inline-flex items-center gap-1.5">
                <Layers aria-hidden className="size-4" /> Agrupar por categoría
              </span>
            }
            label="Agrupar productos por categoría"
            hint={
              typed.catalog_group_by_category
                ? "Los productos se muestran agrupados por categoría, con un menú lateral para navegar entre ellas."
                : "Los productos se muestran en una sola cuadrícula, sin separarlos por categoría."
            }
            disabled={isSubmitting}
          />
          {problem && <Alert variant="destructive">{problem}</Alert>}
          <footer>
            {!isPublic && (
              <em>
                Tu enlace quedará así: <b>{catalogUrl(slug || "tunegocio")}</b>
              </em>
            )}
            <Button
              type="submit"
              busy={isSubmitting}
              busyLabel="Guardando…"
              disabled={!isChanged || (typed.catalog_enabled && !canPublish)}
            >
              <Save aria-hidden />
              Guardar cambios
            </Button>
          </footer>
        </form>
      </FormProvider>
    </SettingsCard>
  )
}

/**
 * With an empty name `catalogUrl` ends in "/catalog/", which makes the fixed text in front of what
 * is typed.
 */
const SlugInput = (props: ComponentProps<"input">) => (
  <div className="input">
    <span className="quiet">{withoutScheme(catalogUrl(""))}</span>
    <input
      type="text"
      autoComplete="off"
      spellCheck={false}
      placeholder="cafeteriaelparque"
      {...useFieldControl(props)}
    />
  </div>
)
