/*
 * Renders the electronic invoicing part of the customer form. The outer component waits for the
 * catalogues and hands them to the inner one, which derives the document type and check digit from
 * the current values with fiscalIdentity. The saved payload is built with the same function, so
 * the form shows what would be saved. The derived values are only displayed and not written into
 * the form.
 */
import { useFormContext, useWatch } from "react-hook-form"
import type { FiscalCatalogues } from "../../../common/access/fiscal-catalogues.ts"
import { TextField } from "../../shell/forms/form-fields.tsx"
import { FormSection } from "../../shell/forms/form-section.tsx"
import { IdField } from "../../shell/forms/id-field.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { type CustomerValues, fiscalIdentity } from "./customer-values.ts"
import { useFeCatalogs } from "./fiscal-service.ts"
import { MunicipalitySelect } from "./municipality-select.tsx"

export function FiscalFieldsSection() {
  const { data, isError, refetch } = useFeCatalogs()
  return (
    <FormSection title="Datos de Facturación Electrónica">
      {/* Without the reason: what matters is that the customer can be saved all the same. */}
      <Loaded
        query={{ data, error: isError, refetch }}
        text="No se pudieron cargar los catálogos de Facturación Electrónica. Puedes guardar el cliente y completarlos luego."
        waiting={
          <p className="quiet flex items-center gap-2">
            <Spinner />
            Cargando catálogos de la DIAN...
          </p>
        }
      >
        {(catalogues) => <FiscalFields catalogues={catalogues} />}
      </Loaded>
    </FormSection>
  )
}

function FiscalFields({ catalogues }: { catalogues: FiscalCatalogues }) {
  // useWatch renders the component again on each change, and its values win because they are
  // spread last. getValues fills in whatever the watched result leaves out, so fiscalIdentity gets
  // a complete set.
  const values = { ...useFormContext<CustomerValues>().getValues(), ...useWatch<CustomerValues>() }
  // A company with no type chosen and the document "800197268" gets the type with code 31, so the
  // digit field appears with "4". Picking a type with another code hides it, since a chosen id
  // goes before the person type. A NIT without digits gives an empty dv, and the placeholder
  // shows.
  const { typeId, isNit, dv } = fiscalIdentity(values, catalogues)
  return (
    <>
      <div className="grid auto-cols-[10.5rem] grid-flow-col grid-cols-1 gap-3">
        <IdField
          name="type_document_identification_id"
          label="Tipo de documento"
          entries={catalogues.documentTypes}
          shownId={typeId}
          placeholder="Selecciona el tipo"
          searchPlaceholder="Buscar tipo de documento..."
        />
        {isNit && (
          <Field label="Dígito de verificación (DV)">
            <Input name="dv" readOnly tabIndex={-1} placeholder="—" value={dv} />
          </Field>
        )}
      </div>
      <IdField
        name="type_regime_id"
        label="Régimen"
        entries={catalogues.regimes}
        placeholder="Selecciona el régimen"
        searchPlaceholder="Buscar régimen..."
      />
      <IdField
        name="type_liability_id"
        label="Responsabilidad tributaria"
        entries={catalogues.liabilities?.map(({ id, name, code }) => ({ id, name, description: code }))}
        placeholder="Selecciona la responsabilidad"
        searchPlaceholder="Buscar responsabilidad..."
      />
      <MunicipalitySelect />
      <TextField
        name="merchant_registration"
        label="Matrícula mercantil"
        placeholder="Opcional (ej: 0000123-45)"
      />
    </>
  )
}
