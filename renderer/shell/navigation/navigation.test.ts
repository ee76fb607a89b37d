/*
 * Checks the rail from a person down to what they read on it. `railOf` builds permissions, filters
 * sections and quick actions with the real rules, and hands over the pair that `landingFor` takes
 * as well. `textOf` flattens that pair into short strings, so that a table row can state a whole
 * rail. The tables then cover visible entries, the landing page, the current entry and badges.
 */
import { describe, expect, it } from "vitest"
import type { BusinessMode, UserProfile } from "../../../common/access/profile.ts"
import { type Person, userOf } from "../../../tests/support/fixtures/people.ts"
import { buildPermissions } from "../profile/permissions.ts"
import { landingFor } from "./landing.ts"
import { type NavLeafItem, navSectionsForMode, quickActionsForMode } from "./nav-items.ts"
import {
  activeGroupLabel,
  applyBadges,
  badgeLabel,
  groupBadge,
  isLeafActive,
  isNavLeafVisibleForMode,
  leavesOf,
  visibleSections,
} from "./nav-rules.ts"

/**
 * What a case changes about its person or surroundings; `railOf` fills in the rest: a retail
 * business with the cloud and without the sales agent.
 */
interface Given {
  user?: Partial<UserProfile>
  mode?: BusinessMode
  salesAgentEnabled?: boolean
  isCloud?: boolean
  /** Pages that are not there. */
  without?: string[]
}

const railOf = (
  person: Person,
  { user, mode = "retail", salesAgentEnabled = false, isCloud = true, without = [] }: Given = {},
) => {
  // The spread replaces whole fields: a `permissions` list given by a case takes the place of the
  // person's own and is not added to it.
  const permissions = buildPermissions({ ...userOf(person), ...user })
  // One test serves both lists, so a path in `without` disappears from the quick actions as well
  // as from the sections.
  const isVisible = (leaf: NavLeafItem) =>
    !without.includes(leaf.path) &&
    isNavLeafVisibleForMode(leaf, permissions, mode, { salesAgentEnabled, isCloud })
  return {
    sections: visibleSections(navSectionsForMode(mode), isVisible),
    quickActions: quickActionsForMode(mode).filter(isVisible),
  }
}

/** The rail as one reads it: "Grupo: entrada, entrada". */
const textOf = ({ sections, quickActions }: ReturnType<typeof railOf>) => [
  ...quickActions.map(({ label }) => `[${label}]`),
  ...sections.flatMap(({ items }) =>
    items.map((item) =>
      item.kind === "leaf"
        ? item.label
        : `${item.label}: ${item.children.map(({ label }) => label).join(", ")}`,
    ),
  ),
]

/**
 * An empty list, not an absent one: leaving the field out would keep the permissions that the
 * person comes with.
 */
const NOBODYS_KEYS = { permissions: [] }

describe("the rail", () => {
  // Each row states the complete rail in order, so an entry that is added, moved or renamed has to
  // be changed here too. Quick actions come first, in brackets.
  it.each<[string, Person, Given, string[]]>([
    [
      "an owner",
      "owner",
      {},
      [
        "[Abrir P.O.S]",
        "[Ingresar compra]",
        "Inicio",
        "Catálogos: Productos, Empaques, Categorías",
        "Terceros: Clientes, Empleados, Transportistas",
        "Proveedores: Listado, Compras",
        "Gastos",
        "Domiciliarios",
        "Informes: Ventas, Cartera, Comparativa, Resumen, Cajeros, Clientes, Patrimonio",
        "Tesorería: Resumen, Bancos, Billeteras",
        "Permisos",
        "Préstamo de inventario",
      ],
    ],
    [
      "a Cajero",
      "cajero",
      {},
      [
        "[Abrir P.O.S]",
        "[Ingresar compra]",
        "Catálogos: Productos, Empaques, Categorías",
        "Terceros: Clientes",
        "Proveedores: Compras",
        "Gastos",
        "Domiciliarios",
        "Informes: Ventas, Cartera, Resumen, Clientes",
      ],
    ],
    ["a Vendedor", "vendedor", {}, ["[Abrir P.O.S]", "Informes: Ventas"]],
    [
      "a role with the till alone",
      "vendedor",
      { user: { permissions: ["canAccessPOS"] } },
      ["[Abrir P.O.S]"],
    ],
    ["a role without rights", "vendedor", { user: NOBODYS_KEYS }, []],
    [
      "a lender",
      "owner",
      { mode: "lender" },
      ["Inicio", "Clientes", "Tesorería: Resumen, Bancos, Billeteras", "Cartera", "Planes de préstamo"],
    ],
  ])("shows %s what is theirs", (_who, person, given, expected) => {
    expect(textOf(railOf(person, given))).toEqual(expected)
  })

  // One condition at a time: most rows come in pairs that differ in a single circumstance, such as
  // "Patrimonio" with and without the cloud.
  it.each<[string, Person, Given, boolean]>([
    ["Préstamo de inventario", "owner", {}, true],
    ["Préstamo de inventario", "owner", { user: { type: "superadmin" } }, false],
    ["Préstamo de inventario", "owner", { isCloud: false }, false],
    ["Patrimonio", "owner", {}, true],
    ["Patrimonio", "owner", { isCloud: false }, false],
    ["Permisos", "owner", { user: { type: "superadmin" } }, true],
    ["Permisos", "administrador", {}, false],
    ["Salones y Mesas", "owner", {}, false],
    ["Salones y Mesas", "owner", { mode: "restaurant" }, true],
    ["[Comandas]", "owner", { mode: "restaurant" }, true],
    ["Agente", "owner", { salesAgentEnabled: true }, true],
    ["Agente", "administrador", { salesAgentEnabled: true }, false],
  ])("%s for %s with %j: %s", (label, person, given, isShown) => {
    // Looks for the label as a piece of the whole rail's text, so a label in this table must not
    // be part of another one. The brackets of "[Comandas]" tie that row to the quick action.
    expect(textOf(railOf(person, given)).join().includes(label)).toBe(isShown)
  })
})

describe("an employee's day begins", () => {
  // The last two columns are the expected path and whether the till opens. A Cajero without the
  // sales report falls back on the first leaf they see, "Productos" under "Catálogos", hence
  // /dashboard/inventory. With the till alone there is no leaf at all: the path is undefined, yet
  // the till still opens.
  it.each<[string, Person, Given, string | undefined, boolean]>([
    ["a Vendedor", "vendedor", {}, "/dashboard/reports", true],
    ["a Cajero", "cajero", {}, "/dashboard/reports", true],
    ["an Administrador", "administrador", {}, "/dashboard/reports", true],
    [
      "a role for customers",
      "vendedor",
      { user: { permissions: ["canAccessCustomers"] } },
      "/dashboard/customers",
      false,
    ],
    ["a role with the till alone", "vendedor", { user: { permissions: ["canAccessPOS"] } }, undefined, true],
    ["a role without rights", "vendedor", { user: NOBODYS_KEYS }, undefined, false],
    [
      "a Cajero before the report exists",
      "cajero",
      { without: ["/dashboard/reports"] },
      "/dashboard/inventory",
      true,
    ],
    ["a Vendedor before the till exists", "vendedor", { without: ["/pos"] }, "/dashboard/reports", false],
    ["a lender's employee", "administrador", { mode: "lender" }, "/dashboard/customers", false],
  ])("for %s where they may be", (_who, person, given, path, openPos) => {
    // `landingFor` takes the mode apart from the rail, so the default of `railOf` has to be
    // repeated here.
    expect(landingFor(given.mode ?? "retail", railOf(person, given))).toEqual({ path, openPos })
  })
})

describe("the current entry", () => {
  const { sections } = railOf("owner")
  // Pages below an entry keep it lit, as /dashboard/employees/7 does for "Empleados". The group is
  // undefined both for an entry outside the groups and for a page that no entry covers.
  it.each([
    ["/dashboard", ["Inicio"], undefined],
    ["/dashboard/reports", ["Ventas"], "Informes"],
    ["/dashboard/reports/credits", ["Cartera"], "Informes"],
    ["/dashboard/customers", ["Clientes"], "Terceros"],
    ["/dashboard/employees/7", ["Empleados"], "Terceros"],
    ["/dashboard/roles/new", ["Permisos"], undefined],
    ["/dashboard/ai", [], undefined],
  ])("of %s is %j", (pathname, labels, group) => {
    // Filters instead of taking the first match, so a second entry lit by mistake would fail the
    // case.
    const current = leavesOf(sections).filter((leaf) => isLeafActive(leaf, pathname))
    expect(current.map(({ label }) => label)).toEqual(labels)
    expect(activeGroupLabel(sections, pathname)).toBe(group)
  })
})

describe("badges", () => {
  it.each([
    [3.7, 3],
    [-2, 0],
    [undefined, 0],
  ])("count %s orders as %i, on the entry and on its group", (agentOrders, badge) => {
    // "Agente" is the one entry with a `badgeKey`, and without the sales agent it would be
    // filtered out before any count could reach it.
    const { sections } = railOf("owner", { salesAgentEnabled: true })
    const group = applyBadges(sections, agentOrders === undefined ? {} : { agentOrders })
      .flatMap(({ items }) => items)
      .find(({ label }) => label === "Informes")
    // The check of `kind` narrows the type for `groupBadge`. If the group were not found, the
    // value would be false, which `toBe` does not take for 0.
    expect(group?.kind === "group" && groupBadge(group)).toBe(badge)
  })

  it("stop at 99", () => {
    expect([99, 100].map(badgeLabel)).toEqual(["99", "99+"])
  })
})
