import { type LucideIcon, Mail, Phone } from "lucide-react"
import { Cut } from "../cut.tsx"
import { joinClasses } from "../join-classes.ts"

/** How to reach somebody, in a list of people. `className` says how wide a long address may be there. */
export function ContactCell({
  phone,
  email,
  className,
}: {
  phone: string | null
  email: string | null
  className: string
}) {
  const [number, address] = [phone?.trim(), email?.trim()]
  return (
    <div className={joinClasses("text-sm", className)}>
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
