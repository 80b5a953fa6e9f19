/*
 * Shows the chosen tutor with their animals, balance and next visit, and leads on to booking,
 * plans, contracts and documents. Two requests feed it: the tutor's record, without which nothing
 * but the waiting column is drawn, and the list of plans, which is needed just for selling one.
 * Most actions open a dialog on the screen with a short form of the tutor; the main button depends
 * on whether an active animal exists.
 */
import { CreditCard, FileSignature, MessageCircle, Paperclip, PawPrint, Pencil, UserRound } from 'lucide-react'
import type { Ref } from 'react'
import { documentText } from '../../../../common/documents'
import { phoneText } from '../../../../common/text'
import { writeWhatsApp } from '../../../../ui/customers/contact'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useRequest } from '../../../../ui/shell/request'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import { type Petshop, useNews } from '../frame/use-petshop'
import { useSteps } from '../frame/use-steps'
import { addDocument } from '../papers/add-document'
import { describedPet } from './pet-words'
import { WaitingColumn } from './Waiting'

/** Somebody with their animals. Without one, the next step is to register it. */
export function TutorColumn({ screen, id, corner }: { screen: Petshop; id: number; corner: Ref<HTMLButtonElement> }) {
  const request = useRequest('petshop:tutor:get', { id })
  const { data } = request
  // Asked for apart from the tutor, so the column needn't wait for it. The key for selling a plan
  // is disabled until the list is there.
  const plans = useRequest('petshop:plans:list', {})
  // Both are fetched again, since sellPlan relies on the list of plans as much as the column does
  // on the tutor.
  useNews(screen, () => {
    request.reload()
    plans.reload()
  })
  // Choosing a file may take a minute, in which the shop goes on.
  const files = useSteps(data?.tutor.name ?? '')
  // The hooks above must run before this return, which is why the steps take an empty name until
  // the tutor is there.
  if (!data) return <WaitingColumn of={request} corner={corner} />

  // The full record is called known, because tutor below is the short form with id and name that
  // the dialogs receive.
  const { tutor: known, pets, metrics } = data
  const tutor = { id, name: known.name }
  // Inactive animals are still listed but don't count for the next step. With exactly one active
  // animal the booking opens with it; with two or more the animal is left open; with none the
  // button registers a new one.
  const active = pets.filter(pet => pet.active)
  const newPet = () => screen.open({ kind: 'pet', tutor })

  // The first plan in the list is the one the dialog opens with. An empty list leads to the plans
  // part instead, with a warning that one must be registered first.
  function sellPlan() {
    const plan = plans.data?.[0]
    if (plan) return screen.open({ kind: 'plan', plan, tutor })
    screen.show('plans')
    notify('Cadastre um plano antes de contratar.', 'warning')
  }
  // Looked up by the id of the pressed key. The entries may answer anything, a promise included,
  // as the result is not used.
  const press: Record<string, () => unknown> = {
    whatsapp: () => writeWhatsApp(known),
    // Opens the dialog at its appointments, while the pencil at the top opens the same dialog
    // without a section, at its fields.
    profile: () => screen.open({ kind: 'tutor', id, section: 'appointments' }),
    pet: newPet,
    plan: sellPlan,
    contract: () => screen.open({ kind: 'contract', tutor }),
    // While this step runs just its own key is disabled; the others can still be used.
    document: () => files.step('document', () => addDocument(id)),
  }
  // The line on open credit is left out at zero, and it is marked as a loss when part of it is
  // overdue.
  return (
    <>
      <section className="aside" aria-label="Tutor escolhido">
        <Head
          above={documentText(known.document) || 'CPF/CNPJ não informado'}
          title={known.name}
          below={[phoneText(known.whatsapp || known.phone) || 'Sem telefone', known.email].filter(Boolean).join(' • ')}
        >
          <IconButton icon={Pencil} label="Editar" onClick={() => screen.open({ kind: 'tutor', id })} />
        </Head>
        <div className="bill">
          {pets.map(pet => (
            <button key={pet.id} type="button" onClick={() => screen.open({ kind: 'pet', id: pet.id })}>
              <span className="two">
                <b>{pet.name}</b>
                <small>{describedPet(pet)}</small>
              </span>
            </button>
          ))}
        </div>
        <dl className="bill">
          <Line name="Próximo atendimento">{formatDateTimeShort(metrics.next_appointment_at)}</Line>
          <Line name="Total gasto">{moneyText(metrics.total_spent)}</Line>
          {metrics.open_balance > 0 && (
            <Line name="Fiado em aberto">
              <span className={metrics.overdue_balance > 0 ? 'loss' : undefined}>
                {moneyText(metrics.open_balance)}
              </span>
            </Line>
          )}
        </dl>
        <Keys
          label="Este tutor"
          keys={[
            { id: 'whatsapp', label: 'WhatsApp', icon: MessageCircle, disabled: !known.whatsapp && !known.phone },
            { id: 'profile', label: 'Perfil', icon: UserRound },
            { id: 'pet', label: 'Novo pet', icon: PawPrint },
            { id: 'plan', label: 'Contratar plano', icon: CreditCard, disabled: !plans.data },
            { id: 'contract', label: 'Criar contrato', icon: FileSignature },
            { id: 'document', label: 'Anexar documento', icon: Paperclip, disabled: files.busy !== '' },
          ]}
          onPress={key => press[key]?.()}
        />
      </section>
      {active.length ? (
        <NextStep
          ref={corner}
          shortcut="Ctrl+Enter"
          hint={active.map(({ name }) => name).join(', ')}
          onClick={() => screen.open({ kind: 'appointment', tutor, pet: active.length === 1 ? active[0] : undefined })}
        >
          Agendar
        </NextStep>
      ) : (
        <NextStep ref={corner} shortcut="Ctrl+Enter" hint={`de ${known.name}`} onClick={newPet}>
          Novo pet
        </NextStep>
      )}
    </>
  )
}
