/** How far figures reach. Page, paper and sheet say it in these words. */
export const thisRegisterOnly = 'Este caixa'
export const allRegisters = 'Todos os caixas'
/** What a till has spent or lost, only that till knows. */
export const allSalesOwnCosts = 'Vendas de todos os caixas, custos deste'

/** Somebody chose these. */
export const someRegisters = (chosen: readonly string[]): string => `${chosen.length} caixa(s) selecionado(s)`

/** The same at the end of a question. */
export const reachWords = (reach: string): string =>
  reach.startsWith(thisRegisterOnly) ? 'neste caixa' : 'em toda a loja'
