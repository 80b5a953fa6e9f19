const due = ['vencimento', 'data limite', 'data pagamento', 'data recebimento', 'pago em', 'recebido em', 'baixado em']
const amount = ['valor', 'saldo']

/** Whether the columns of a sheet, by their folded titles, are those of a list of accounts: due days and amounts. */
export function holdsAccounts(titles: readonly string[]): boolean {
  const named = (words: readonly string[]) =>
    titles.some(title => words.some(word => ` ${title} `.includes(` ${word} `)))
  return named(due) && named(amount)
}
