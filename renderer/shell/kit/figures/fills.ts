/** The colours of bars and dots. They stay stronger than those of text, in both modes. */
const FILLS = {
  good: "--success-fill",
  bad: "--destructive-fill",
  due: "--warning-fill",
  primary: "--primary",
  muted: "--input",
}

export type FillTone = keyof typeof FILLS

/** The style variable's value, without `hsl()`. */
export const fillOf = (tone: FillTone) => `var(${FILLS[tone]})`
