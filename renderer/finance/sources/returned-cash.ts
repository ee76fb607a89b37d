/** Added to the question before cash is taken back: whoever closed that drawer since would seem to have taken it. */
export const returnedCashNote = (drawer: string | null) =>
  `El dinero vuelve a «${drawer ?? "Caja de quien pagó"}»: si ya se cerró, hay que ajustar su saldo.`
