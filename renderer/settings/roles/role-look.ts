/*
 * Holds the colours and icons that a role can be given, and turns stored values into ones that can
 * be drawn. The pickers list the tables, while badges and cards go through the two lookup
 * functions, which answer null and unknown values with the defaults.
 */
import {
  BadgeDollarSign,
  Bike,
  Boxes,
  Briefcase,
  Calculator,
  ChartColumn,
  ChefHat,
  ClipboardList,
  Crown,
  Eye,
  Handshake,
  Headset,
  KeyRound,
  type LucideIcon,
  Package,
  Receipt,
  Shield,
  ShieldCheck,
  ShoppingCart,
  Star,
  Store,
  Truck,
  UserRound,
  Wallet,
  Wrench,
} from "lucide-react"

/**
 * Keys stay in lower case: the colour picker lowers the stored value before comparing, so a key
 * with capitals would never show as chosen.
 */
export const ROLE_COLOR_PRESETS = {
  "#6366f1": "Índigo",
  "#3b82f6": "Azul",
  "#06b6d4": "Cian",
  "#10b981": "Esmeralda",
  "#84cc16": "Lima",
  "#f59e0b": "Ámbar",
  "#f97316": "Naranja",
  "#ef4444": "Rojo",
  "#ec4899": "Rosado",
  "#a855f7": "Púrpura",
  "#8b5cf6": "Violeta",
  "#64748b": "Pizarra",
}

/**
 * roleColor returns this without testing it, so it has to be six-digit hex itself.
 */
export const DEFAULT_ROLE_COLOR = "#6366f1"

/** Stored colours may be any text, and other digits are appended to what is drawn. */
export const roleColor = (color: string | null) =>
  color && /^#[0-9a-f]{6}$/i.test(color) ? color : DEFAULT_ROLE_COLOR

/** The icons that the editor offers, by the keys under which roles store them. */
export const ROLE_ICONS: Record<string, readonly [LucideIcon, name: string]> = {
  UserRound: [UserRound, "Persona"],
  ShieldCheck: [ShieldCheck, "Escudo aprobado"],
  Receipt: [Receipt, "Recibo"],
  BadgeDollarSign: [BadgeDollarSign, "Venta"],
  Crown: [Crown, "Corona"],
  Star: [Star, "Estrella"],
  Briefcase: [Briefcase, "Maletín"],
  KeyRound: [KeyRound, "Llave"],
  Store: [Store, "Tienda"],
  ShoppingCart: [ShoppingCart, "Carrito"],
  Wallet: [Wallet, "Billetera"],
  Calculator: [Calculator, "Calculadora"],
  Package: [Package, "Paquete"],
  Boxes: [Boxes, "Bodega"],
  ClipboardList: [ClipboardList, "Lista"],
  ChartColumn: [ChartColumn, "Gráfico"],
  Truck: [Truck, "Camión"],
  Bike: [Bike, "Domicilio"],
  ChefHat: [ChefHat, "Cocina"],
  Headset: [Headset, "Atención"],
  Handshake: [Handshake, "Acuerdo"],
  Wrench: [Wrench, "Herramienta"],
  Eye: [Eye, "Ojo"],
  Shield: [Shield, "Escudo"],
}

/**
 * Has to be a key of ROLE_ICONS; the assertion in getRoleIcon hides a mismatch from the compiler.
 */
export const DEFAULT_ROLE_ICON = "UserRound"

/**
 * hasOwn keeps out inherited names: a stored "toString" would otherwise find a function instead of
 * an entry. The final [0] takes the component and leaves the Spanish name.
 */
export const getRoleIcon = (key: string | null): LucideIcon =>
  (key && Object.hasOwn(ROLE_ICONS, key) ? ROLE_ICONS[key]! : ROLE_ICONS[DEFAULT_ROLE_ICON]!)[0]
