/*
 * Reads the company afresh, then shows the catalogue's form, its cover and, once it is published
 * under a name, the link to share. The first read and the later ones go through one query key, so
 * a save that refreshes that key reaches all three cards.
 */
import { useQuery } from "@tanstack/react-query"
import { ExternalLink, Globe } from "lucide-react"
import type { CompanyRecord } from "../../../common/access/business.ts"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { queryClient } from "../../shell/http/query-client.ts"
import { Button } from "../../shell/kit/button.tsx"
import { CopyButton } from "../../shell/kit/copy-button.tsx"
import { getCompany } from "../../shell/profile/company-features.ts"
import { SETTINGS_QUERY_KEYS } from "../../shell/settings/app-settings.ts"
import { SettingsCard } from "../settings-card.tsx"
import { CatalogueForm } from "./catalogue-form.tsx"
import { catalogUrl } from "./catalogue-service.ts"
import { CoverCard } from "./cover-card.tsx"

/**
 * Shared by the first read and `useQuery`, so that both use the same cache entry.
 */
const COMPANY = { queryKey: SETTINGS_QUERY_KEYS.company, queryFn: getCompany }

/** The page with its products and prices that the business can publish through the cloud service. */
export const CatalogSettings = () => (
  <FreshRead read={() => queryClient.fetchQuery({ ...COMPANY, staleTime: 0 })} what="el catálogo">
    {(company) => <Catalogue read={company} />}
  </FreshRead>
)

/**
 * `read` is what the opening fetch gave; it fills in while the query has no data of its own.
 */
function Catalogue({ read }: { read: CompanyRecord }) {
  const { data: company = read } = useQuery(COMPANY)
  return (
    <>
      <CatalogueForm company={company} />
      <CoverCard company={company} />
      {company.catalog_enabled && company.catalog_slug && (
        <ShareCard url={catalogUrl(company.catalog_slug)} />
      )}
    </>
  )
}

/**
 * Depends on the stored company and not on what is being typed, so the link shown is one that was
 * saved.
 */
const ShareCard = ({ url }: { url: string }) => (
  <SettingsCard
    icon={Globe}
    title="Enlace para compartir"
    description={
      <a href={url} target="_blank" rel="noreferrer" className="is-info break-all hover:underline">
        {url}
      </a>
    }
    control={
      <div className="flex gap-2">
        <CopyButton text={url} copied="Copiado" lasts={1600}>
          Copiar
        </CopyButton>
        <Button asChild variant="outline" size="sm">
          <a href={url} target="_blank" rel="noreferrer">
            <ExternalLink aria-hidden />
            Abrir
          </a>
        </Button>
      </div>
    }
  />
)
