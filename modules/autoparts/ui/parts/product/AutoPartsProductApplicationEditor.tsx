/*
 * Puts the car part data of a product behind four tabs: vehicles, codes, relations and shelves.
 * The open tab's component reads and edits the surrounding product record itself, so nothing is
 * passed to it, and the tab titles count from that same record.
 */
import '../parts.css'
import { type ComponentType, useState } from 'react'
import { type Fields, listOf } from '../../../../../common/fields'
import { Tabs } from '../../../../../ui/shell/kit/choices/Tabs'
import { Notice } from '../../../../../ui/shell/kit/notices/Notice'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import { lockedSentence, useOwnerOnHost } from '../../../../../ui/shell/layout/use-owner-on-host'
import { Codes } from './Codes'
import { Relations } from './Relations'
import { Shelves } from './Shelves'
import { Vehicles, vehicleCount } from './Vehicles'

const counted = (title: string, count: number) => (count ? `${title} (${count})` : title)

/**
 * Titles are functions of the record so that their counts follow edits not yet saved; a count of 0
 * is left out.
 */
const parts: readonly { id: string; title(record: Fields): string; Part: ComponentType }[] = [
  { id: 'vehicles', title: record => counted('Veículos', vehicleCount(record)), Part: Vehicles },
  { id: 'codes', title: () => 'Códigos técnicos', Part: Codes },
  {
    id: 'relations',
    title: record => counted('Relacionadas e kits', listOf(record._autoparts_relations).length),
    Part: Relations,
  },
  {
    id: 'shelves',
    title: record => counted('Localizações', listOf(record._autoparts_locations).length),
    Part: Shelves,
  },
]

/** All that a shop for car parts knows of a product besides what every shop does. Saved with the product. */
export function AutoPartsProductApplicationEditor() {
  const { record } = useRecord()
  // Just the open part is mounted: what it keeps in its own state, such as a search, is gone after
  // a change of tab, while edits stay in the record.
  const [open, setOpen] = useState('vehicles')
  const locked = useOwnerOnHost()
  // Always found, since the first value and the tabs' values are ids from `parts`.
  const { Part } = parts.find(({ id }) => id === open)!
  return (
    <>
      <Tabs
        label="Dados da peça"
        value={open}
        onChange={setOpen}
        tabs={parts.map(({ id, title }) => ({ value: id, label: title(record) }))}
      />
      <Notice type="warning">{lockedSentence('Alterar os dados da peça', locked)}</Notice>
      <fieldset disabled={!!locked}>
        <Part />
      </fieldset>
    </>
  )
}
