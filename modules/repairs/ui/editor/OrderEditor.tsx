import { MessageCircle, Printer } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { textOf } from '../../../../common/fields'
import { operatorHasPermission } from '../../../../common/people/roles'
import { ItemsPart } from '../../../../ui/service-orders/ItemsPart'
import { useEnter } from '../../../../ui/service-orders/use-enter'
import { rendererApi } from '../../../../ui/shell/client'
import { askedField, errorMessage } from '../../../../ui/shell/error-message'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { mayLeave } from '../../../../ui/shell/kit/dialogs/may-leave'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { RecordDialog } from '../../../../ui/shell/kit/record/RecordDialog'
import { type Refusal, useEdited } from '../../../../ui/shell/kit/record/record'
import { type Section, Sections } from '../../../../ui/shell/kit/record/Sections'
import { useSaving } from '../../../../ui/shell/kit/record/use-saving'
import { useShell } from '../../../../ui/shell/layout/shell'
import { isCharged } from '../../common/states'
import type { RepairOptions, RepairOrder } from '../../main/records'
import type { OrderActions } from '../use-order-actions'
import { changesIn, checklistIn, orderForm, type PartId, partIds, partWith } from './form'
import { holdsOf } from './holds'
import { DefectPart } from './parts/DefectPart'
import { DevicePart } from './parts/DevicePart'
import { NotesPart } from './parts/NotesPart'
import { WorkPart } from './parts/WorkPart'
import { Summary } from './Summary'
import { useOptions } from './use-options'

const titles: Record<PartId, string> = {
  device: 'Cliente e aparelho',
  defect: 'Defeito e checklist de entrada',
  work: 'Diagnóstico, execução e garantia',
  items: 'Peças, serviços e cobrança',
  notes: 'Observações e condições',
}

/** What nobody can be without, told before anything is sent. */
function missingIn(record: Record<string, unknown>): Refusal<PartId>[] {
  // A name alone may stand in the order's own field.
  const unregistered = Object.values(record.newCustomer ?? {}).some(
    text => text && text !== textOf(record.customerName),
  )
  const unnamed = checklistIn(record).some(({ label }) => !label.trim())
  return [
    unregistered && {
      tab: 'device' as const,
      field: 'newCustomer',
      message: 'O novo cliente ainda não foi cadastrado: cadastre ou toque em “Voltar”.',
    },
    !textOf(record.customerName) && {
      tab: 'device' as const,
      field: 'customerName',
      message: 'Informe ou selecione o cliente.',
    },
    !textOf(record.reportedDefect) && {
      tab: 'defect' as const,
      field: 'reportedDefect',
      message: 'Descreva o defeito relatado pelo cliente.',
    },
    unnamed && {
      tab: 'defect' as const,
      field: 'checklist',
      message: 'Preencha o nome de cada item do checklist com até 80 caracteres.',
    },
  ].filter(refusal => refusal !== false)
}

function refusalOf(failure: unknown): Refusal<PartId> {
  const field = askedField(failure)
  return { message: errorMessage(failure), field, tab: partWith(field) }
}

/** A device is taken in, or what happened to it since is written down. */
export function OrderEditor({
  order: first,
  options: known,
  actions,
  onSaved,
  onClose,
}: {
  /** Missing for a device that is just being taken in. */
  order: RepairOrder | undefined
  options: RepairOptions
  actions: OrderActions
  onSaved(order: RepairOrder): Promise<void>
  onClose(): void
}) {
  const [order, setOrder] = useState(first)
  const { loaded, record, edit, lay } = useEdited(() => {
    const form = orderForm(known, first)
    return { loaded: form, record: form }
  })
  const options = useOptions(known)
  const [open, setOpen] = useState<PartId | undefined>(first ? 'work' : 'device')
  // Nobody is told of a mistake before having tried to save.
  const [checked, setChecked] = useState(false)
  const saving = useSaving<PartId>()
  const paper = useRef<HTMLButtonElement>(null)
  const charged = !!order && isCharged(order)
  const sells = operatorHasPermission(useShell('operator').operator, 'sell')
  const written = partIds.reduce((sum, part) => sum + changesIn(part, record, loaded), 0)
  const refusals = [...(checked ? missingIn(record) : []), ...(saving.refusal ? [saving.refusal] : [])]

  // The customer waits for it.
  const isTakenIn = !first && !!order && !saving.busy
  const handsOver = useRef(true)
  useEffect(() => {
    if (!isTakenIn || !handsOver.current) return
    handsOver.current = false
    paper.current?.focus()
  }, [isTakenIn])

  async function save(): Promise<{ refused?: Refusal<PartId>; id: number }> {
    setChecked(true)
    const [missing] = missingIn(record)
    if (missing) return { refused: missing, id: 0 }
    let id = 0
    const refused = await saving.run(async () => {
      const sent = { ...record, id: order?.id, updated_at: order?.updated_at }
      const { order: stored } = await rendererApi.invoke('technical:orders:save', sent)
      const form = orderForm(known, stored)
      id = stored.id
      setOrder(stored)
      lay({ loaded: form, record: form })
      setChecked(false)
      await onSaved(stored)
      return undefined
    }, refusalOf)
    return { refused, id }
  }

  /** Paper, message and till know the order as it is stored: what was written here goes there first. */
  async function whenStored(step: (id: number) => unknown) {
    const { refused, id } = order && !written ? { id: order.id } : await save()
    if (refused?.tab) setOpen(refused.tab)
    if (id) await step(id)
  }

  async function leave() {
    if (saving.busy) return
    if (await mayLeave(written > 0, 'nesta ordem')) onClose()
  }

  const content: Record<PartId, React.ReactNode> = {
    device: <DevicePart order={order} options={options} />,
    defect: <DefectPart options={options} />,
    work: <WorkPart charged={charged} />,
    items: (
      <ItemsPart
        charged={charged}
        remark="Itens do catálogo usam o tipo do cadastro. Mão de obra livre é serviço; peça livre é mercadoria. Cadastre a peça para controlar seu estoque."
      />
    ),
    notes: <NotesPart />,
  }
  const sections = partIds.map(
    (id): Section<PartId> => ({
      id,
      title: titles[id],
      holds: holdsOf[id](record),
      changes: order ? changesIn(id, record, loaded) : 0,
      faults: refusals.filter(({ tab }) => tab === id).length,
      content: content[id],
    }),
  )
  const enter = useEnter(sections, open, setOpen)
  const busy = saving.busy || !!actions.busy
  return (
    <RecordDialog
      title={`${order?.order_number ?? 'NOVA ORDEM DE SERVIÇO'} • ${order ? 'Editar atendimento' : 'Receber aparelho'}`}
      className="repair-editor"
      record={record}
      loaded={loaded}
      edit={edit}
      refusals={refusals}
      parts={sections}
      onPart={setOpen}
      changes={order && written}
      note={order ? '' : 'Nome, aparelho e defeito bastam para receber. O resto pode vir depois.'}
      saveLabel="Salvar ordem"
      busy={saving.busy && 'Salvando...'}
      closeLabel="Fechar"
      onEscape={leave}
      onSave={async () => {
        const { refused, id } = await save()
        if (id && !refused) notify('Ordem de serviço salva com sucesso.')
        return refused
      }}
      onClose={onClose}
      summary={<Summary order={order} charged={charged} />}
      more={
        order && (
          <>
            <Button
              ref={paper}
              icon={Printer}
              aria-label="Imprimir"
              disabled={busy}
              onClick={() => whenStored(actions.print)}
            >
              <span data-extra>Imprimir</span>
            </Button>
            <Button
              icon={MessageCircle}
              aria-label="WhatsApp"
              disabled={busy}
              onClick={() => whenStored(actions.tellCustomer)}
            >
              <span data-extra>WhatsApp</span>
            </Button>
            {!charged && sells && (
              <Button
                disabled={busy || ['cancelled', 'delivered'].includes(String(record.status))}
                onClick={() => whenStored(actions.charge)}
              >
                Salvar e cobrar no caixa
              </Button>
            )}
          </>
        )
      }
    >
      {charged && (
        <p className="remark">
          {order.sale_id ? `Cobrança vinculada à venda #${order.sale_id}.` : 'Cobrança já registrada.'} Valores
          preservados; você pode registrar a entrega e atualizar o atendimento.
        </p>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the fields inside. */}
      <div ref={enter.place} onKeyDown={enter.onKeyDown}>
        <Sections sections={sections} open={open} onOpen={setOpen} />
      </div>
    </RecordDialog>
  )
}
