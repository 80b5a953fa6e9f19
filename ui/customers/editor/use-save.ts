import { type Fields, isSet, numberOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { moneyText } from '../../shell/kit/fields/money-text'
import type { Refusal } from '../../shell/kit/record/record'
import { useSaving } from '../../shell/kit/record/use-saving'
import { balances, customerChanges, isStored, type PartId } from './customer'

type Listeners = {
  /** Given the record as it is stored then. */
  onSaved(customer: Fields): void
  /** Of the record as it was loaded, these fields are another figure by now. */
  onMoved(balances: Fields): void
}

/** Stores the customer on the table. */
export function useSave({ onSaved, onMoved }: Listeners) {
  const { busy, refusal, run } = useSaving<PartId>()

  async function store(loaded: Fields, record: Fields): Promise<Refusal<PartId> | undefined> {
    const data = customerChanges(loaded, record)
    const id = numberOf(record.id)
    if (!isStored(record)) {
      onSaved(await rendererApi.invoke('db:insert', { table: 'customers', data: { ...data, active: 1 } }))
      return undefined
    }
    const moved = await movedMeanwhile(id, loaded, data)
    if (moved) {
      onMoved(moved)
      const [[field, now] = []] = Object.entries(moved)
      const message = `Este saldo mudou para ${moneyText(now)} com o cadastro aberto. Confira e salve de novo.`
      return { tab: 'relationship', field, message }
    }
    onSaved((await rendererApi.invoke('db:update', { table: 'customers', id, data })) ?? record)
    return undefined
  }

  const save = (loaded: Fields, record: Fields) => run(() => store(loaded, record), refusalOf)
  return { busy, refusal, save }
}

/**
 * The balances that were typed over another figure than the one that is stored now: whoever corrects 50,00 while the till
 * takes 30,00 would give these back.
 */
async function movedMeanwhile(id: number, loaded: Fields, data: Fields): Promise<Fields | undefined> {
  const typed = balances.filter(balance => balance in data)
  // An inactive customer buys nothing meanwhile.
  if (!typed.length || !isSet(loaded.active)) return undefined
  const now: Fields = await rendererApi.invoke('checkout:customer-get', { id })
  const moved = typed.filter(balance => numberOf(now[balance]) !== numberOf(loaded[balance]))
  return moved.length ? Object.fromEntries(moved.map(balance => [balance, now[balance]])) : undefined
}

const refusalOf = (failure: unknown): Refusal<PartId> => ({
  message: errorMessage(failure, 'Não foi possível salvar o cliente.'),
})
