/*
 * Draws the body of the WhatsApp agreement: an introduction, then what to do and what to avoid. It
 * takes no props and keeps no state, so the agreement's definition can hold it as a plain
 * component for the card to render above the tick box. Both lists go through `PracticeCard`.
 */
import { Ban, type LucideIcon, ShieldCheck } from "lucide-react"
import { joinClasses } from "../../../shell/kit/join-classes.ts"

/**
 * These sentences are part of what an account accepts. After a change of meaning, those who
 * accepted earlier are asked again only if the agreement's `version` is raised.
 */
const SAFE_PRACTICES = [
  "Escribe a clientes que conocen tu negocio y esperan el mensaje, como su factura después de una compra.",
  "Personaliza los mensajes en lugar de enviar el mismo texto una y otra vez.",
  "Respeta los tiempos de espera entre envíos; Tendalix ya los espacia por ti.",
  "Usa un número con historial y antigüedad.",
  "No vuelvas a escribirle a quien te pidió no recibir mensajes.",
  "Aumenta la cantidad de envíos poco a poco.",
]

const AVOID_PRACTICES = [
  "Hacer envíos masivos o escribir a muchos números en poco tiempo.",
  "Escribir a personas que no tienen guardado tu negocio o que no esperan el mensaje.",
  "Repetir un mensaje idéntico en cadena.",
  "Enviar a contactos comprados o desconocidos.",
  "Usar un número recién creado para enviar muchos mensajes.",
  "Compartir contenido que incumple las políticas de WhatsApp.",
]

/**
 * `PracticeCard` is a constant declared further down. That works because it is looked up when this
 * renders, after the whole module has run.
 */
export const WhatsappLiabilityContent = () => (
  <>
    <p className="text-sm">
      Enviar mensajes de WhatsApp desde Tendalix es <strong>seguro y confiable</strong> cuando se hace con
      responsabilidad. Como toda plataforma de mensajería, WhatsApp cuida la experiencia de sus usuarios y
      puede limitar las cuentas que se usan para envíos masivos o no deseados. Sigue estas recomendaciones y
      usa la función con tranquilidad. Al continuar confirmas que le darás un uso responsable: Tendalix la
      ofrece como herramienta de apoyo y no responde por restricciones causadas por un mal uso de la cuenta.
    </p>
    <div className="practices">
      <PracticeCard
        tone="safe"
        title="Recomendaciones para un uso seguro"
        icon={ShieldCheck}
        items={SAFE_PRACTICES}
      />
      <PracticeCard tone="avoid" title="Qué conviene evitar" icon={Ban} items={AVOID_PRACTICES} />
    </div>
  </>
)

const PracticeCard = ({
  tone,
  title,
  icon: Icon,
  items,
}: {
  /**
   * Serves as a class of the section and also picks the icon's look: "safe" adds `good` to the
   * tile, "avoid" adds nothing.
   */
  tone: "safe" | "avoid"
  title: string
  icon: LucideIcon
  /**
   * Each text is its own React key, so a list must not hold the same sentence twice.
   */
  items: string[]
}) => (
  <section className={joinClasses("practice-card", tone)}>
    <h4>
      <i className={joinClasses("tile", tone === "safe" && "good")} aria-hidden>
        <Icon />
      </i>
      {title}
    </h4>
    <ul>
      {items.map((item) => (
        <li key={item}>{item}</li>
      ))}
    </ul>
  </section>
)
