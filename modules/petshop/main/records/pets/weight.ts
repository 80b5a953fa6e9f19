/*
 * Keeps the weighing history and the weight shown on the pet in step. Both ways in, a saved pet
 * form and a weighing entered by itself, end in weigh, which adds a row and then copies the latest
 * weight by date to the pet. It opens no transaction, so its callers wrap it in theirs.
 */
import { randomUUID } from 'node:crypto'
import { wholeDate } from '../../../../../common/dates'
import { type Fields, idOf, numberOf } from '../../../../../common/fields'
import { petWeights } from '../../../../../main/database/schema/pets'
import { statement } from '../../../../../main/database/statements'
import { insertRow } from '../../../../../main/database/write-row'
import { businessDate, now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import { kilosText } from '../../../common/kilos'
import { petshopChanged } from '../../frame/changed'
import { given, shortened } from '../../frame/form'
import { addTimeline } from '../../frame/timeline'
import { knownPet, type PetRecord, petRecord } from './read'

type Weighing = { petId: number; weight: number; on?: string; notes: string }

/**
 * Of two weighings on one day, the one entered later counts.
 */
const latest = `SELECT weight FROM petshop_weight_history WHERE pet_id = @petId
  ORDER BY measured_at DESC, id DESC LIMIT 1`

/** Adds a weighing. Whenever it was written down, the pet weighs what its latest one by date says. */
function weigh({ petId, weight, on, notes }: Weighing): void {
  const stamp = now()
  insertRow(state.db, petWeights, {
    pet_id: petId,
    weight,
    measured_at: on || businessDate(),
    notes,
    professional_id: state.currentOperator?.id ?? null,
    sync_uuid: randomUUID(),
    created_at: stamp,
    updated_at: stamp,
  })
  // Must follow the insert, or the new row wouldn't count. After 12.5 on 2026-07-31, a weighing of
  // 9 dated 2026-01-10 leaves the pet at 12.5.
  statement(state.db, `UPDATE customer_pets SET weight = (${latest}) WHERE id = @petId`).run({ petId })
}

const leastDifference = 0.0001

/** What a form says of the weight is a weighing of today where it is news. */
export function weighIfChanged(petId: number, weight: number): void {
  if (weight <= 0) return
  const known = statement<number>(state.db, latest).pluck().get({ petId })
  // No weighing yet is news as well. With 12.5 known, a form that repeats 12.5 adds nothing, while
  // 12.6 differs by 0.1 and is written down.
  if (known === undefined || Math.abs(known - weight) > leastDifference)
    weigh({ petId, weight, notes: 'Cadastro do pet' })
}

export function addWeight(form: Fields): PetRecord {
  const weight = numberOf(form.weight)
  const petId = idOf(given(form, 'pet_id'))
  if (!petId || weight <= 0) throw new Error('Informe pet e peso maior que zero.')
  // Without a date this is empty, which sorts before any day and passes the check below; weigh
  // then takes today's business date.
  const on = wholeDate(given(form, 'measured_at'))
  // It would be the latest one until that day comes.
  if (on > businessDate()) throw new Error('A data da pesagem ainda não chegou. Confira o dia e o ano.')
  const pet = knownPet(petId)
  const notes = shortened(form.notes, 1000)
  state.db.transaction(() => {
    weigh({ petId, weight, on, notes })
    // weigh changes the pet's weight but not its revision or time of change, so both are set here.
    statement(state.db, 'UPDATE customer_pets SET revision = ?, updated_at = ? WHERE id = ?').run(
      pet.revision + 1,
      now(),
      petId,
    )
    addTimeline({ petId, type: 'weight', title: `Peso registrado: ${kilosText(weight)}`, description: notes })
  })()
  petshopChanged('do histórico de peso')
  return petRecord(petId)
}
