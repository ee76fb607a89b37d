/** One word of a POSIX shell, whatever the text holds. */
export const shellQuote = (text: string) => `'${text.replaceAll("'", `'\\''`)}'`
