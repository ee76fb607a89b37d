/** The key by which the back end recognises a repeated change to money or stock. Every retry sends the same one. */
export const generateClientOperationId = (): string => crypto.randomUUID()
