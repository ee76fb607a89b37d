/** Spanish order, blind to case and accents, "Caja 2" before "Caja 10". One collator is twenty times faster than `localeCompare`. */
export const compareTexts = new Intl.Collator("es", { sensitivity: "base", numeric: true }).compare
