/*
 * Edits one customer in a dialog of collapsible parts and keeps two versions side by side: the one
 * loaded and the one on the table. Changes, refusals and the counts on each part are derived from
 * comparing the two. A save first runs the local checks, then goes to useSave. A known customer,
 * or a shop without a module, ends the editing there; a new customer in a shop with one stays
 * open, so that vehicles or animals can be added to the id just stored.
 */
import '../../../assets/styles/customers.css'
import { useMemo, useState } from 'react'
import type { Fields } from '../../../common/fields'
import { usePetRefusal } from '../../../modules/petshop/ui/customer/use-pet-refusal'
import { useEnter } from '../../service-orders/use-enter'
import { mayLeave } from '../../shell/kit/dialogs/may-leave'
import { notify } from '../../shell/kit/notices/notify'
import { RecordDialog } from '../../shell/kit/record/RecordDialog'
import { useEdited } from '../../shell/kit/record/record'
import { type Section, Sections } from '../../shell/kit/record/Sections'
import { useShell } from '../../shell/layout/shell'
import { AddressPart } from './AddressPart'
import { type AssetModule, CustomerModuleAssets } from './assets/CustomerModuleAssets'
import { ContactPart } from './ContactPart'
import { CreditPart } from './CreditPart'
import { changesIn, customerChanges, customerRefusals, editableCustomer, isStored, type PartId } from './customer'
import { addressLines, contactLine, creditLine } from './holds'
import { Summary } from './Summary'
import { useSave } from './use-save'

/**
 * What a new customer is compared with: anything beyond being active counts as filled in.
 */
const newCustomer: Fields = { active: 1 }

/** What each line of business registers with its customers. */
const assets = {
  autoparts: { title: 'Veículos e revisões', next: 'o veículo ou a moto' },
  petshop: { title: 'Animais e prontuários', next: 'o animal' },
}

/** One customer in all their parts, known or new. Nothing is stored before the corner is pressed. */
export function CustomerEditor({
  customer = newCustomer,
  tab = 'contact',
  onClose,
  onSaved,
}: {
  /** As it was read. Without an id it is a new one, who may have a name already. */
  customer?: Fields
  /**
   * Id of the part to open first; one that this shop doesn't have opens "contact".
   */
  tab?: string
  onClose(): void
  /** After a save that ends the editing. */
  onSaved(): void
}) {
  const { vertical } = useShell('vertical')
  const petRefusal = usePetRefusal()
  // Where both lines of business are on, autoparts wins; with neither there is no fourth part.
  const module: AssetModule | undefined = vertical.autoparts ? 'autoparts' : vertical.petshop ? 'petshop' : undefined
  // A stored customer starts with both versions the same, hence without changes. A new one is held
  // against the bare newCustomer, so a name handed in counts as something to save.
  const { loaded, record, edit, lay } = useEdited(() => {
    const first = editableCustomer(customer)
    return { loaded: isStored(customer) ? first : newCustomer, record: first }
  })
  const [opened, setOpen] = useState<string | undefined>(tab)
  // Nobody is told of a mistake before having tried to save.
  const [checked, setChecked] = useState(false)
  /** Stored already, and still open for what belongs to the customer. */
  const [kept, setKept] = useState(false)

  // Asked of the record on the table, not of the prop: after a first save the answer is laid
  // there, and the dialog turns from registering to editing.
  const stored = isStored(record)
  // Moved balances go into the loaded version alone, which leaves what was typed untouched and
  // measures it against the new figures. After a first save the answer becomes both versions, so
  // nothing counts as changed.
  const { busy, refusal, save } = useSave({
    onMoved: balances => lay(table => ({ ...table, loaded: { ...table.loaded, ...balances } })),
    onSaved(answer) {
      if (stored || !module) {
        notify('Cliente salvo com histórico e contato completo')
        return onSaved()
      }
      const next = editableCustomer(answer)
      lay({ loaded: next, record: next })
      setChecked(false)
      setKept(true)
      setOpen('module')
      const closed = module === 'petshop' && petRefusal
      notify(`Cliente salvo. ${closed || `Agora cadastre ${assets[module].next} no mesmo vínculo.`}`)
    },
  })
  // Local mistakes wait for the first attempt, but a refusal from the save itself is shown in any
  // case.
  const refusals = useMemo(
    () => [...(checked ? customerRefusals(loaded, record) : []), ...(refusal ? [refusal] : [])],
    [checked, loaded, record, refusal],
  )
  const changes = useMemo(() => customerChanges(loaded, record), [loaded, record])

  // A new customer shows no count of changes, since every field would be one; faults are counted
  // for both.
  const part = (id: PartId, title: string, holds: string, content: Section<PartId>['content']): Section<PartId> => ({
    id,
    title,
    holds,
    changes: stored ? changesIn(id, changes) : 0,
    faults: refusals.filter(({ tab }) => tab === id).length,
    content,
  })
  const parts = [
    part('contact', 'Dados e contato', contactLine(record), <ContactPart />),
    part('address', 'Endereço', addressLines(record).join(' • '), <AddressPart />),
    part('relationship', 'Crédito e observações', creditLine(record), <CreditPart />),
    ...(module
      ? [part('module', assets[module].title, '', <CustomerModuleAssets businessModule={module} customer={record} />)]
      : []),
  ]

  // With "module" asked for in a shop without one, "contact" opens. Undefined stays undefined: all
  // parts closed.
  const open = opened && (parts.find(({ id }) => id === opened)?.id ?? 'contact')
  const enter = useEnter(parts, open, setOpen)

  async function submit() {
    // Worked out anew, because the list above is still without local mistakes until checked is
    // set. Only the first is returned, in place of saving; the rest appear through checked.
    const [wrong] = customerRefusals(loaded, record)
    setChecked(true)
    return wrong ?? save(loaded, record)
  }

  // Once a first save has kept the dialog open, closing it must report that save.
  const close = kept ? onSaved : onClose
  async function leave() {
    if (busy) return
    // A new customer is compared with what was handed in, not with newCustomer: opened with the
    // name "Ana" and left untouched, it closes without a question.
    const written = stored ? changes : customerChanges(editableCustomer(customer), record)
    if (await mayLeave(Object.keys(written).length > 0, 'neste cliente')) close()
  }

  return (
    <RecordDialog
      title={stored ? 'Editar cliente' : 'Cadastrar cliente'}
      record={record}
      loaded={loaded}
      edit={edit}
      refusals={refusals}
      parts={parts}
      onPart={setOpen}
      changes={stored ? parts.reduce((sum, { changes }) => sum + changes, 0) : undefined}
      note="Os dados ficam salvos no computador e vinculados às compras."
      saveLabel={stored ? 'Salvar alterações' : 'Cadastrar cliente'}
      busy={busy && 'Salvando...'}
      onSave={submit}
      onClose={close}
      onEscape={leave}
      summary={<Summary />}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the fields inside. */}
      <div ref={enter.place} onKeyDown={enter.onKeyDown}>
        <Sections sections={parts} open={open} onOpen={setOpen} />
      </div>
    </RecordDialog>
  )
}
