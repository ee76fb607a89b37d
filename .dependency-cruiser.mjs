/** The floors of the house, lowest first: a folder may import only those before it. */
const BACK_END = [
  "database",
  "identity",
  "service-access",
  "treasury",
  "sales",
  "catalogue",
  "access",
  "reports",
  "printing",
  "integrations",
  "shell",
]
/**
 * The same rule for the renderer's folders, where a folder's place in the list decides what it may
 * import: "tickets" may use "finance" but not "pos". A folder left out gets no floor rule.
 */
const SCREENS = [
  "shell",
  "entry",
  "finance",
  "catalogue",
  "tickets",
  "customers",
  "purchases",
  "pos",
  "reports",
  "settings",
  "assistant",
  "kit-gallery",
]

const forbid = (name, from, to) => ({ name, severity: "error", from: { path: from }, to: { path: to } })

/**
 * Gives each floor one rule against the floors after it. For "sales" in main the target is
 * ^main/(catalogue|access|reports|printing|integrations|shell)/. The last floor is dropped because
 * nothing lies above it.
 */
const floorsOf = (top, floors) =>
  floors
    .slice(0, -1)
    .map((floor, index) =>
      forbid(
        `${top}-${floor}-looks-upwards`,
        `^${top}/${floor}/`,
        `^${top}/(${floors.slice(index + 1).join("|")})/`,
      ),
    )

/**
 * The floor rules say nothing of imports within one folder, so no-circles looks for loops there as
 * well.
 */
export default {
  forbidden: [
    forbid("common-stands-alone", "^common/", "^(bridge|platform|main|renderer)/"),
    forbid("bridge-knows-only-common", "^bridge/", "^(platform|main|renderer)/"),
    forbid("platform-knows-only-common", "^platform/", "^(bridge|main|renderer)/"),
    forbid("back-end-knows-no-screen", "^main/", "^renderer/"),
    forbid("screens-know-no-back-end", "^renderer/", "^(platform|main)/"),
    forbid("product-knows-no-test", "^(common|bridge|platform|main|renderer)/", "^(tests|bench)/"),
    ...floorsOf("main", BACK_END),
    ...floorsOf("renderer", SCREENS),
    { name: "no-circles", severity: "error", from: {}, to: { circular: true } },
  ],
  options: {
    tsPreCompilationDeps: true,
    exclude: { path: ["node_modules", "\\.test\\.tsx?$"] },
  },
}
