/** The home page counts a sale by its goods. The closure of a day and that of its cashiers go by the money. */
export const NOT_PAID_IN_MONEY = "Con anticipo o por cobrar"

/** Why their total is lower than that of the home page. */
export const NOT_COUNTED_HERE = `Las ventas «${NOT_PAID_IN_MONEY}» de Inicio no suman aquí.`

/** An order that is left open overnight has two days. */
export const OF_ORDER_DAY = "Por el día en que se registró el pedido."

export const BY_ORDER_DAY = `${OF_ORDER_DAY} Inicio, Resumen, Comparativa y el extracto van por el día del cobro.`
