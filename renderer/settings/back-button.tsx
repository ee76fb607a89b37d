import { ArrowLeft } from "lucide-react"
import { useNavigate } from "react-router"
import { Button } from "../shell/kit/button.tsx"

/** Leads from a record to its list. */
export function BackButton({ to }: { to: string }) {
  const navigate = useNavigate()
  return (
    <Button variant="outline" size="icon" aria-label="Volver" title="Volver" onClick={() => navigate(to)}>
      <ArrowLeft aria-hidden />
    </Button>
  )
}

/** Stands in place of a record that the list no longer has. */
export function GoneRecord({ text, to, backLabel }: { text: string; to: string; backLabel: string }) {
  const navigate = useNavigate()
  return (
    <div className="grid justify-items-center gap-4 py-16">
      <p className="quiet">{text}</p>
      <Button variant="outline" onClick={() => navigate(to)}>
        <ArrowLeft aria-hidden />
        {backLabel}
      </Button>
    </div>
  )
}
