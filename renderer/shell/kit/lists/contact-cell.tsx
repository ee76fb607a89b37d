import { type LucideIcon, Mail, Phone } from "lucide-react"
import { Cut } from "../cut.tsx"

/** How to reach somebody, in a list of people. */
export function ContactCell({ phone, email }: { phone: string | null; email: string | null }) {
  const [number, address] = [phone?.trim(), email?.trim()]
  return (
    <div className="max-w-48 text-sm">
      {number && <ContactLine icon={Phone} text={number} />}
      {address && <ContactLine icon={Mail} text={address} />}
      {!number && !address && <span className="quiet">Sin datos de contacto</span>}
    </div>
  )
}

const ContactLine = ({ icon: Icon, text }: { icon: LucideIcon; text: string }) => (
  <div className="flex items-center gap-2">
    <Icon aria-hidden className="quiet size-3.5 flex-none" />
    <Cut text={text} />
  </div>
)
