/*
 * Sums up one chosen sheet beside its file name and offers to change the file. holdsAccounts
 * decides which sums are drawn: the open balance for accounts, or customers, credit and debts for
 * a register. Counts that announce what will happen go once the sheet is done, while the money
 * stays.
 */
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { cards } from './cards'
import { counted, updatedCount } from './counts'
import { type AccountsSheet, type ChosenSheet, holdsAccounts, type RegisterSheet, type Sheets } from './use-sheets'

/** What a file comes to: how many customers or accounts, and whose money. */
export function SheetSums({ sheet, sheets }: { sheet: ChosenSheet; sheets: Sheets }) {
  const { kind, fileName, state } = sheet
  // Reading a file of another kind blocks this button too, since one piece of work runs at a time.
  // The state is asked besides finished because a run that fails later leaves finished false
  // although this sheet is already imported.
  const isFixed = sheets.running || !!sheets.reading || sheets.finished || state === 'done'
  return (
    <>
      <Head above={cards[kind].title} title={<span title={fileName}>{fileName}</span>}>
        <Button look="ghost" disabled={isFixed} onClick={() => sheets.choose(kind)}>
          Trocar arquivo
        </Button>
      </Head>
      <dl className="bill">
        {holdsAccounts(sheet) ? (
          <AccountsSums sheet={sheet} />
        ) : (
          <RegisterSums sheet={sheet} restoring={sheets.restoring} />
        )}
      </dl>
    </>
  )
}

/**
 * Accounts that are already known don't count as new: 30 valid ones with 4 known give 26. The
 * balance is remaining as the preview gave it, and it stays after the import.
 */
const AccountsSums = ({ sheet: { state, valid, known, remaining } }: { sheet: AccountsSheet }) => (
  <>
    {state !== 'done' && <Line name="Contas novas">{counted(valid - known)}</Line>}
    <Line name="Saldo em aberto">{moneyText(remaining)}</Line>
  </>
)

function RegisterSums({ sheet, restoring }: { sheet: RegisterSheet; restoring: boolean }) {
  // Credit shows its new amount with the old one as a hint, or “Não muda” when before and after
  // are equal. A debt stays listed with newDebts at 0, with the hint that it is already here.
  const { valid, created, credit, debt, newDebts, state } = sheet
  // The same count as in SheetCheck, so both places agree when the checkbox changes. What is
  // neither new nor updated among the valid lines is shown as unchanged.
  const updated = updatedCount(sheet, restoring)
  return (
    <>
      {state !== 'done' && (
        <>
          <Line name="Novos">{counted(created)}</Line>
          <Line name="Atualizados">{counted(updated)}</Line>
          <Line name="Sem alteração">{counted(valid - created - updated)}</Line>
        </>
      )}
      <Line
        name="Crédito destes clientes"
        hint={credit.before !== credit.after && `Antes: ${moneyText(credit.before)}`}
      >
        {credit.before === credit.after ? 'Não muda' : moneyText(credit.after)}
      </Line>
      {debt > 0 && (
        <Line name="Dívidas de fora do PDV" hint={!newDebts && 'Já estão aqui'}>
          {moneyText(debt)}
        </Line>
      )}
    </>
  )
}
