/** Whether a tab's sale gets a receipt on paper; decided once, it holds until that sale is stored. */
const choices = new Map<string, boolean>()

export const printChoiceOf = (tabId: string): boolean | undefined => choices.get(tabId)
export const setPrintChoice = (tabId: string, print: boolean): void => void choices.set(tabId, print)
export const forgetPrintChoice = (tabId: string): void => void choices.delete(tabId)
