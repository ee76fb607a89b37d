/** A kind of goods: its name, and its sizes with a usual shelf price in pesos. */
type Goods = [name: string, sizes: Record<string, number>]

/**
 * Grouped by category, then by goods, then by size. The price is for the whole pack, not per unit:
 * rice is 2600 for 500 g, 4900 for 1 kg and 23500 for 5 kg. Sizes are labels with a decimal comma,
 * as in "2,5 kg", so Number cannot read them as they stand. Counted out, the lists hold 75 pairs
 * of goods and size; a size repeated within one kind of goods would be a duplicate key and add
 * none.
 */
export const GROCERIES: Record<string, Goods[]> = {
  "Granos y abarrotes": [
    ["Arroz", { "500 g": 2600, "1 kg": 4900, "5 kg": 23500 }],
    ["Fríjol cargamanto", { "500 g": 8900, "1 kg": 17200 }],
    ["Lenteja", { "500 g": 4300, "1 kg": 8200 }],
    ["Panela", { "500 g": 3400, "1 kg": 6300 }],
    ["Azúcar", { "1 kg": 4700, "2,5 kg": 11400 }],
    ["Harina de maíz", { "500 g": 2500, "1 kg": 4400 }],
    ["Aceite vegetal", { "500 ml": 6200, "1 L": 11500, "3 L": 31900 }],
    ["Espagueti", { "250 g": 2300, "500 g": 4200 }],
    ["Atún en aceite", { "80 g": 4100, "160 g": 7400 }],
    ["Sal refinada", { "500 g": 1300, "1 kg": 2400 }],
  ],
  "Café y chocolate": [
    ["Café molido", { "125 g": 6400, "250 g": 12300, "500 g": 23900 }],
    ["Chocolate de mesa", { "250 g": 7600, "500 g": 14500 }],
    ["Aromática de frutas", { "x 20": 4800 }],
  ],
  "Lácteos y huevos": [
    ["Leche entera", { "900 ml": 3900, "1,1 L": 4800 }],
    ["Queso campesino", { "250 g": 7200, "500 g": 13800 }],
    ["Yogur de mora", { "150 g": 2200, "1 L": 9400 }],
    ["Kumis", { "150 g": 2100, "1 L": 8800 }],
    ["Huevos AA", { "x 12": 8400, "x 30": 18900 }],
    ["Arequipe", { "220 g": 6100, "500 g": 12400 }],
  ],
  Bebidas: [
    ["Gaseosa de manzana", { "400 ml": 2800, "1,5 L": 5200, "3 L": 8300 }],
    ["Agua sin gas", { "600 ml": 1800, "5 L": 7500 }],
    ["Jugo de lulo", { "200 ml": 1600, "1 L": 4600 }],
    ["Malta", { "330 ml": 2700, "1,5 L": 5900 }],
    ["Cerveza rubia", { "330 ml": 3300, "750 ml": 5500 }],
    ["Aguardiente", { "375 ml": 26000, "750 ml": 48000 }],
  ],
  "Panadería y mecato": [
    ["Arepa blanca", { "x 5": 2900, "x 10": 5400 }],
    ["Pan tajado", { "450 g": 6300 }],
    ["Galletas de soda", { "3 tacos": 5800 }],
    ["Bocadillo veleño", { "x 12": 5600 }],
    ["Achiras", { "50 g": 2900, "120 g": 6500 }],
    ["Platanitos", { "40 g": 2200, "140 g": 6400 }],
  ],
  "Aseo del hogar": [
    ["Detergente en polvo", { "500 g": 5400, "1 kg": 9900, "3 kg": 26500 }],
    ["Jabón en barra", { "300 g": 3300 }],
    ["Blanqueador", { "1 L": 3600, "2 L": 6400 }],
    ["Lavaloza", { "450 g": 5700 }],
  ],
  "Cuidado personal": [
    ["Papel higiénico", { "x 4": 7900, "x 12": 21500 }],
    ["Crema dental", { "75 ml": 5200, "150 ml": 9300 }],
    ["Champú", { "200 ml": 9800, "400 ml": 17500 }],
  ],
}

/** Sold by the kilo, at this price. */
export const PRODUCE: Record<string, number> = {
  "Papa pastusa": 3200,
  "Tomate chonto": 4800,
  "Cebolla cabezona": 3600,
  "Plátano verde": 3900,
  Yuca: 3400,
  "Aguacate hass": 9500,
  Lulo: 7200,
  Guayaba: 4400,
}

/**
 * Seventy-five pairs of goods and size with sixteen brands make 1200 combinations, fewer than the
 * 1500 distinct product names that the test asks for, so brands alone cannot tell that many
 * products apart. A brand written twice would add no combination.
 */
export const BRANDS = [
  "La Sabana",
  "Doña Inés",
  "El Trapiche",
  "Galeras",
  "Los Andes",
  "Río Claro",
  "San Isidro",
  "La Cosecha",
  "Buen Día",
  "El Cóndor",
  "Guatavita",
  "La Ceiba",
  "Valle Verde",
  "Don Chepe",
  "Tayrona",
  "El Arriero",
]

/**
 * Eight entries multiply those 1200 combinations to 9600. They have to differ from one another, as
 * an entry equal to another would add none.
 */
export const VARIETIES = [
  "",
  "Tradicional",
  "Selecto",
  "Familiar",
  "Económico",
  "Especial",
  "Premium",
  "Del Campo",
]
