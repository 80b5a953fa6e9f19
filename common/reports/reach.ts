/** How far figures reach. Page, paper and sheet say it in these words. */
export const thisRegisterOnly = 'Este caixa'
export const allRegisters = 'Todos os caixas'

/** Somebody chose these. */
export const someRegisters = (chosen: readonly string[]): string => `${chosen.length} caixa(s) selecionado(s)`

/** The same at the end of a question. */
export const reachWords = (reach: string): string =>
  reach.startsWith(thisRegisterOnly) ? 'neste caixa' : 'em toda a loja'
