/** "100,5%" */
export const percentText = (value: number): string => `${value.toLocaleString('pt-BR', { maximumFractionDigits: 1 })}%`
