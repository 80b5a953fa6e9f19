/*
 * Changes entries in bulk through `finance:bulk-update` and reads them back through
 * `finance:detail`. The tests cover the way from open to cancelled to deleted, the credit debt
 * that must follow its installments, and the limits set by payments and by charges at a bank.
 * Entry 6, a payable with 40 of 100 paid, is the usual target; entries 1 to 4 are installments and
 * entry 5 is a note. Refusals are checked to leave the table as it was.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { LedgerChangeRequest } from '../../../common/finance/changes'
import type { LedgerEntry } from '../../../common/finance/ledger'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { debtBooks } from '../../credit/credit-fixtures'
import { openDebts } from '../../credit/customer-debt/debt-fixtures'
import { reader } from '../../sales-history/cancel/cancel-fixtures'

let shop: Shop

/** Ana owes four installments of 40 and a note of 25, entry 5; of entry 6 the shop has paid 40 of 100. */
beforeEach(async () => {
  shop = await openDebts()
  // Customer 2 is there to be linked; customer 3 has a filled `deleted_at` and must be refused.
  // The bill has only a typed name, no supplier.
  shop.db.exec(`INSERT INTO customers (name, deleted_at, created_at, updated_at) VALUES ('Bia', '', '', ''), ('Léo', 'x', '', '');
    INSERT INTO suppliers (name, created_at, updated_at) VALUES ('Laticínios Vale', '', '');
    INSERT INTO accounts (type, description, person, amount, due_date, created_at, updated_at)
      VALUES ('payable', 'Leite', 'Vale', 100, '2026-07-01', '', '')`)
  // This payment sets the lowest amount an edit may give entry 6: 40.
  await shop.invoke('finance:payment', { id: 6, amount: 40, pin: ritaPin })
})
afterEach(() => shop.close())

/**
 * An edit of entry 6 with the owner's PIN and a reason, unless the test says otherwise.
 */
const change = (request: Partial<LedgerChangeRequest>) =>
  shop.invoke('finance:bulk-update', { action: 'edit', pin: ritaPin, ids: [6], reason: 'Lançado errado', ...request })
const edit = (changes: object, ids = [6]) => change({ ids, changes })
const entry = async (id: number): Promise<LedgerEntry> => (await shop.invoke('finance:detail', { id })).account
const books = () => debtBooks(shop, 1)

test('an entry that is cancelled keeps its payment, comes back with it, and only then can be deleted', async () => {
  expect(await change({ action: 'cancel' })).toEqual({ ok: true, count: 1, preservedPayments: true })
  expect(await entry(6)).toMatchObject({ status: 'cancelled', paid_amount: 40, remaining: 0 })
  // One wrong entry stops the whole selection: entry 5 could be cancelled by itself, but stays
  // open.
  await expect(change({ action: 'cancel', ids: [5, 6] })).rejects.toThrow('Retire as contas já canceladas da seleção.')
  expect(await entry(5)).toMatchObject({ status: 'open' })
  await change({ action: 'reactivate' })
  expect(await entry(6)).toMatchObject({ status: 'open', remaining: 60 })
  await expect(change({ action: 'delete' })).rejects.toThrow('Selecione somente contas canceladas.')
  await change({ action: 'cancel' })
  await change({ action: 'delete' })
  await expect(entry(6)).rejects.toThrow('Conta não encontrada.')
  // The entry is gone from the ledger, yet the report still counts the 40 that left the till.
  expect(reader(shop).all('SELECT amount FROM finance_report_account_payments')).toEqual([{ amount: 40 }])
})

test('the debt behind an installment follows', async () => {
  // Four installments of 40 make the debt of 160; the customer and the ledger also count the note
  // of 25.
  expect(books()).toMatchObject({ debt: 160, customer: 185, ledger: 185 })
  await change({ action: 'cancel', ids: [1, 2] })
  // Two installments less take 80 from all three sums, so the note is still counted: 80 + 25 =
  // 105.
  expect(books()).toMatchObject({ debt: 80, customer: 105, ledger: 105 })
  // Past the first installment's due date, so it comes back as overdue and not as open.
  shop.clock.set('2026-09-10T12:00:00Z')
  await change({ action: 'reactivate', ids: [1] })
  expect(await entry(1)).toMatchObject({ status: 'overdue' })
  await edit({ amount: 30.5, due_date: '2026-10-01', category: 'Acordo' }, [1])
  expect(await entry(1)).toMatchObject({ status: 'open', amount: 30.5, due_date: '2026-10-01', category: 'Acordo' })
  // Entry 1 now counts 30.50 beside the two untouched ones: 80 + 30.5 = 110.5, and 135.5 with the
  // note.
  expect(books()).toMatchObject({ debt: 110.5, customer: 135.5, ledger: 135.5 })
  // Entry 2 was cancelled already and counted for nothing, so deleting it moves no sum.
  await change({ action: 'delete', ids: [2] })
  expect(books()).toMatchObject({ debt: 110.5, customer: 135.5, ledger: 135.5 })
  await expect(edit({ customer_id: 2 }, [1])).rejects.toThrow('Altere o cliente pelo fiado de origem')
})

// Editing or deleting an entry has the debt looked at again, and that must not bring a cancelled
// one back to life. Its entries cannot be reactivated either.
test('a debt that was cancelled stays so, whatever becomes of its entries', async () => {
  await shop.invoke('credit:set-status', { creditSaleId: 1, status: 'cancelled', reason: 'Desistiu', pin: ritaPin })
  await edit({ note: 'Desistiu da compra' }, [1])
  await change({ action: 'delete', ids: [1] })
  expect(reader(shop).value('SELECT status FROM credit_sales WHERE id = 1')).toBe('cancelled')
  await expect(change({ action: 'reactivate', ids: [2] })).rejects.toThrow('O fiado de origem foi cancelado.')
  expect(books()).toMatchObject({ debt: 80, sale: 'credit_receivable cancelled' })
})

// With 40 paid, an amount of 40 settles the entry and 40.01 leaves a cent open. An id or a paid
// amount among the changes is passed over. A linked supplier's name replaces the typed one, while
// a customer's link leaves it.
test.each<[object, Partial<LedgerEntry>]>([
  [{ amount: 40 }, { status: 'paid', remaining: 0 }],
  [
    { amount: '40.01', id: 9, paid_amount: 7 },
    { id: 6, status: 'open', paid_amount: 40, remaining: 0.01 },
  ],
  [
    { supplier_id: 1, person: 'X' },
    { person: 'Laticínios Vale', customer_name: 'Laticínios Vale' },
  ],
  [{ customer_id: 2 }, { person: 'Vale', customer_id: 2 }],
  [
    { note: ' a ', description: 'x'.repeat(300) },
    { note: 'a', description: 'x'.repeat(200), amount: 100 },
  ],
])('an edit writes what it names: %j', async (changes, after) => {
  await edit(changes)
  expect(await entry(6)).toMatchObject(after)
})

// An amount of 39.99 lies one cent below what was paid. A reason of one letter between blanks is
// too short, and changes that name no editable column count as none.
test.each<[Partial<LedgerChangeRequest>, string]>([
  [{ action: 'pay' as never }, 'Ação inválida.'],
  [{ changes: { amount: 1 }, pin: julianaPin }, '“Criar e editar contas e vínculos”'],
  [{ action: 'cancel', reason: ' x ' }, 'Informe o motivo da alteração.'],
  [{ changes: { id: 7 } as never }, 'Escolha o que alterar.'],
  [{ changes: { due_date: '' } }, 'Vencimento inválido.'],
  [{ changes: { due_date: '2026-02-31' } }, 'Vencimento inválido.'],
  [{ changes: { due_date: '0260-07-08' } }, 'Vencimento inválido.'],
  [{ ids: [6, 99], changes: { note: '' } }, 'Uma conta foi excluída.'],
  [{ changes: { amount: 39.99 } }, 'não pode ser menor que o valor já pago'],
  [{ changes: { amount: 'dez' as never } }, 'Valor inválido.'],
  [{ changes: { type: 'receivable' } }, 'não podem trocar entre pagar e receber'],
  [{ changes: { customer_id: 3 } }, 'Cliente ou fornecedor não encontrado.'],
  [{ changes: { supplier_id: -1 } }, 'Vínculo inválido.'],
  [{ ids: [5, 6], changes: { description: ' ' } }, 'Informe a descrição.'],
])('%j is refused and changes nothing', async (request, refusal) => {
  // The whole table is compared, so a selection like 6 and 99 would show it if entry 6 had been
  // written before 99 was refused.
  const rows = () => reader(shop).all('SELECT * FROM accounts')
  const before = rows()
  await expect(change(request)).rejects.toThrow(refusal)
  expect(rows()).toEqual(before)
})

test('what a bank was told stands until the bank knows better', async () => {
  // Writes the bank's answer straight into installment 1, so each step can start from the state it
  // needs.
  const charge = (kind: string, status: string) =>
    shop.db.exec(`UPDATE credit_installments SET booklet_payment_id = 'MP-1', booklet_payment_kind = '${kind}',
      booklet_payment_status = '${status}' WHERE id = 1`)
  charge('boleto', 'pending')
  await expect(change({ action: 'cancel', ids: [1] })).rejects.toThrow('Este boleto já foi emitido.')
  await expect(edit({ amount: 50 }, [1])).rejects.toThrow('Este boleto já foi emitido.')
  // The amount is sent but is still 40, so the boleto remains right and the edit goes through.
  await edit({ amount: 40, due_date: '2026-08-30', note: 'Combinado' }, [1])
  charge('pix', 'pending')
  await expect(change({ action: 'cancel', ids: [1] })).rejects.toThrow('Esta parcela tem uma cobrança no provedor.')
  // Once the bank has the boleto as cancelled, nothing holds the installment any longer.
  charge('boleto', 'cancelled')
  await change({ action: 'cancel', ids: [1] })
  // Deleting asks again about the charge, even for an entry that is cancelled already.
  charge('pix', 'pending')
  await expect(change({ action: 'delete', ids: [1] })).rejects.toThrow('ainda ativo no provedor')
})
