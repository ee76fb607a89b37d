import { Decimal, roundMoney, roundToDecimals } from "../amounts.ts"

/** How many price levels a form or a spreadsheet gives a product. */
export const MAX_PRICES = 4

export const calculateProfit = (salePrice: number, cost: number): number =>
  roundMoney(new Decimal(salePrice).minus(cost))

/** The profit as a percentage of the sale price; 0 for what is given away. */
export const calculateMargin = (salePrice: number, cost: number, decimals = 4): number =>
  salePrice > 0 ? roundToDecimals(new Decimal(salePrice).minus(cost).times(100).div(salePrice), decimals) : 0

export const calculatePriceFields = (salePrice: number, cost: number) => ({
  profit: calculateProfit(salePrice, cost),
  margin: calculateMargin(salePrice, cost),
})

/** The sale price that leaves this margin. There is none without a cost, nor for 100 % and more. */
export const calculatePriceFromMargin = (cost: number, margin: number): number | null =>
  cost > 0 && margin < 100
    ? roundMoney(new Decimal(cost).times(100).div(new Decimal(100).minus(margin)))
    : null
