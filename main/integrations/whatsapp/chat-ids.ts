const PHONE_DOMAIN = "@s.whatsapp.net"
const HIDDEN_DOMAIN = "@lid"

/** A chat with one person, named by the phone number. */
export const isPhoneChat = (chatId: string): boolean => chatId.endsWith(PHONE_DOMAIN)

/** A chat with one person whose number WhatsApp does not show. */
export const isHiddenChat = (chatId: string): boolean => chatId.endsWith(HIDDEN_DOMAIN)

/** Neither a group nor a broadcast nor a channel. */
export const isPersonalChat = (chatId: string): boolean => isPhoneChat(chatId) || isHiddenChat(chatId)

export const phoneChatOf = (number: string): string => number + PHONE_DOMAIN

/** "573001234567:12@s.whatsapp.net" is device 12 of 573001234567. */
export const digitsOfId = (id: string): string => id.split(/[:@]/, 1)[0]!.replace(/\D/g, "")
