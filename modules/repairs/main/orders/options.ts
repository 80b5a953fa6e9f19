/*
 * Keeps the shop's kinds of device and its checklist as one JSON text in a single row. Reading and
 * saving both pass through `normalizeOptions`, so a stored value that breaks the rules throws on
 * reading too. `normalizeChecklist` is separate: it checks the ticked list of one order.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { CheckEntry, RepairOptions } from '../records'

const DEFAULT_OPTIONS: RepairOptions = {
  deviceTypes: ['Celular', 'Tablet', 'Notebook', 'Computador', 'Smartwatch', 'Videogame', 'Outro eletrônico'],
  checklist: [
    'Liga normalmente',
    'Tela / vidro',
    'Touch',
    'Câmeras',
    'Áudio e microfone',
    'Conector de carga',
    'Wi-Fi / Bluetooth',
    'Biometria / Face ID',
    'Sinais de oxidação',
    'Lacres e parafusos',
    'Chip / cartão SD',
    'Acessórios entregues',
  ],
}

const most = 100
const longest = 80

/**
 * An order sent without a checklist gets an empty one through the default, but null is no array
 * and is refused.
 */
export function normalizeChecklist(value: unknown = []): CheckEntry[] {
  if (!Array.isArray(value) || value.length > most) throw new Error('Use até 100 itens no checklist.')
  return value.map(entry => {
    const { label, checked } = recordOf(entry)
    const name = textOf(label)
    if (!name || name.length > longest)
      throw new Error('Preencha o nome de cada item do checklist com até 80 caracteres.')
    // Only a real `true` counts as ticked; 1 or the text 'true' is stored as false.
    return { label: name, checked: checked === true }
  })
}

function listOfNames(value: unknown): string[] {
  if (!Array.isArray(value) || value.length > most) throw new Error('Use até 100 opções em cada lista.')
  const names = value.map(textOf)
  if (names.some(name => !name || name.length > longest)) throw new Error('Preencha cada opção com até 80 caracteres.')
  // 'Touch' and 'TOUCH' become one entry in the set, whose size of 1 is then below the 2 names
  // given.
  if (new Set(names.map(name => name.toLocaleLowerCase('pt-BR'))).size < names.length)
    throw new Error('Há nomes repetidos na lista. Edite ou remova a opção repetida.')
  return names
}

export function normalizeOptions(value: unknown): RepairOptions {
  const given = recordOf(value)
  const options = { deviceTypes: listOfNames(given.deviceTypes), checklist: listOfNames(given.checklist) }
  // The checklist may be empty, the device types may not.
  if (!options.deviceTypes.length) throw new Error('Mantenha pelo menos um tipo de aparelho.')
  return options
}

/** What the shop takes in, and what it looks at when it does. */
export function readOptions(): RepairOptions {
  const stored = statement<string>(state.db, 'SELECT value FROM technical_service_preferences WHERE id = 1')
    .pluck()
    .get()
  // Answers a copy, so a caller that changes the result doesn't change the defaults for the next
  // one.
  return stored ? normalizeOptions(JSON.parse(stored)) : structuredClone(DEFAULT_OPTIONS)
}

export function saveOptions(value: Fields): RepairOptions {
  const options = normalizeOptions(value)
  // The id is fixed at 1, so a second save replaces the first instead of adding a row.
  statement(
    state.db,
    `INSERT INTO technical_service_preferences (id, value) VALUES (1, ?)
     ON CONFLICT (id) DO UPDATE SET value = excluded.value`,
  ).run(JSON.stringify(options))
  return options
}
