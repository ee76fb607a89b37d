/** The home page counts a sale by its goods. The other reports of a day go by its money, and don't have this line. */
export const NOT_PAID_IN_MONEY = "Con anticipo o por cobrar"

/** Why their total is lower then. */
export const ONLY_AT_HOME = `Las ventas «${NOT_PAID_IN_MONEY}» solo suman en Inicio.`

/** An order that is left open overnight has two days. */
export const OF_ORDER_DAY = "Por el día en que se registró el pedido."

export const BY_ORDER_DAY = `${OF_ORDER_DAY} Inicio, Resumen, Comparativa y el extracto van por el día del cobro.`
