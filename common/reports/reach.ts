/** How far figures reach. Page, paper and sheet say it in these words. */
export const thisRegisterOnly = 'Este caixa'
export const allRegisters = 'Todos os caixas'

/** The same at the end of a question. */
export const reachWords = (reach: string): string =>
  reach.startsWith(thisRegisterOnly) ? 'neste caixa' : 'em toda a loja'
