/** Basis points with two decimals: 1250 is "12.50%". */
export const percentText = (bps: number): string => `${(bps / 100).toFixed(2)}%`;
