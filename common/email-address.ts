/** What the system takes for an e-mail address, in the forms as on the server. */
export const EMAIL_RE = /^[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}$/i
