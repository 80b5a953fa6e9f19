import './pet-panel.css'
import { X } from 'lucide-react'
import { type ReactNode, useEffect, useRef } from 'react'
import { idOf } from '../../../../common/fields'
import { isReturnableSaleCharge } from '../../../../common/selling/line-kinds'
import type { CartLine } from '../../../../common/selling/sale'
import { focusSearch } from '../../../../ui/pos/focus-search'
import { cartRests } from '../../../../ui/pos/payments/paying'
import { updateDraft, usePos } from '../../../../ui/pos/state'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { Options } from '../../../../ui/shell/kit/fields/ChoiceField'
import { NumberInput } from '../../../../ui/shell/kit/fields/NumberInput'
import { numberText } from '../../../../ui/shell/kit/fields/number-text'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { useDebouncedValue } from '../../../../ui/shell/use-debounced-value'
import { choicesOf, isService, type LineChoice, plansFor, withPet, withPlan } from './choices'
import { closePets, usePetsAtTill } from './store'

/**
 * While it is open, the pets of the sale lie on the goods. Whoever searches wants to see these; a scanner, which types
 * into the same field, is done before that.
 */
export function PetShelves({ children }: { children: ReactNode }) {
  const open = usePetsAtTill(state => state.open)
  const hasSale = usePos(({ draft }) => idOf(draft.customer.id) > 0 && draft.cart.length > 0)
  const searched = useDebouncedValue(
    usePos(state => state.search),
    200,
  )
  return (
    <>
      {children}
      {open && hasSale && !searched && <PetPanel />}
    </>
  )
}

export function backToGoods(): void {
  closePets()
  focusSearch()
}

function PetPanel() {
  const panel = useRef<HTMLElement>(null)
  // The first service that still lacks its pet.
  useEffect(() => panel.current?.querySelector<HTMLElement>('select:invalid, select')?.focus(), [])
  const cart = usePos(state => state.draft.cart)
  const context = usePos(state => state.draft.petshopContext)
  const customerId = usePos(state => idOf(state.draft.customer.id))
  const choices = choicesOf(cart, context)
  const change = (at: number, choice: LineChoice) =>
    updateDraft({ petshopContext: { customerId, items: choices.with(at, choice) } })
  return (
    <section
      ref={panel}
      className="pet-panel"
      aria-label="Atendimento Pet"
      onKeyDown={event => event.key === 'Escape' && backToGoods()}
    >
      <Head title="Atendimento Pet" below="Serviços exigem pet; produtos podem ser vinculados opcionalmente">
        <IconButton icon={X} label="Voltar aos produtos" onClick={backToGoods} />
      </Head>
      <ol>
        {cart.map((line, at) =>
          isReturnableSaleCharge(line) ? null : (
            <PetChoices key={line.line_key} line={line} choice={choices[at]!} onChange={choice => change(at, choice)} />
          ),
        )}
      </ol>
    </section>
  )
}

/** Whom a line is for; of a service also who does it, and the plan that pays. */
function PetChoices({
  line,
  choice,
  onChange,
}: {
  line: CartLine
  choice: LineChoice
  onChange(choice: LineChoice): void
}) {
  const { pets, plans, professionals } = usePetsAtTill()
  const disabled = usePos(cartRests)
  const service = isService(line)
  const named = (rows: readonly { id: number; name: string }[]) => rows.map(row => [String(row.id), row.name] as const)
  const offered = plansFor(plans, choice.petId)
  const pick = (
    label: string,
    value: string,
    options: readonly (readonly [string, string])[],
    onPick: (value: string) => void,
    required = false,
  ) => (
    <select
      className="input"
      aria-label={`${label} de ${line.name}`}
      value={value}
      disabled={disabled}
      required={required}
      onChange={event => onPick(event.target.value)}
    >
      <Options of={options} />
    </select>
  )
  return (
    <li>
      <span className="two">
        {line.name}
        <small className="quiet">{service ? 'Serviço • pet obrigatório' : 'Produto • pet opcional'}</small>
      </span>
      {pick(
        'Pet',
        choice.petId,
        [['', service ? 'Selecione o pet' : 'Sem vínculo com pet'], ...named(pets)],
        petId => onChange(withPet(choice, petId)),
        service,
      )}
      {service && (
        <>
          {pick(
            'Profissional',
            choice.professionalId,
            [['', 'Profissional'], ...named(professionals)],
            professionalId => onChange({ ...choice, professionalId }),
          )}
          {pick(
            'Plano',
            choice.planContractId,
            [
              ['', 'Sem plano'],
              ...offered.map(
                plan =>
                  [String(plan.id), `${plan.plan_name} • ${numberText(plan.available_credits, 4)} crédito(s)`] as const,
              ),
            ],
            id =>
              onChange(
                withPlan(
                  choice,
                  line,
                  offered.find(plan => plan.id === idOf(id)),
                ),
              ),
          )}
          <NumberInput
            ariaLabel={`Créditos de ${line.name}`}
            title="Créditos"
            value={choice.creditsUsed}
            decimals={2}
            disabled={disabled || !choice.planContractId}
            onValueChange={creditsUsed => onChange({ ...choice, creditsUsed })}
          />
        </>
      )}
    </li>
  )
}
