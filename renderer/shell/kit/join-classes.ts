/** Joins class names and leaves out the empty ones. Utilities win over the kit's own classes by layer, so order does not matter. */
export const joinClasses = (...classes: (string | false | null | undefined)[]): string =>
  classes.filter(Boolean).join(" ")
