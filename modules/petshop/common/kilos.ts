/** "12,5 kg" */
export const kilosText = (weight: number): string =>
  `${weight.toLocaleString('pt-BR', { maximumFractionDigits: 3 })} kg`
