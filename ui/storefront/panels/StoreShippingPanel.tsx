/*
 * Edits what delivery costs: general rules and ZIP zones under `config`, and the accounts of the
 * carriers under `providers`. Nested `Within` elements narrow the record step by step, down to one
 * zone or one carrier, so the same field names can repeat without clashing. The panel waits until
 * the form is read, because the zone list counts what it finds when it first renders. Zones carry
 * no key, so this count and their positions are all that tells a stored zone from one just added.
 */
import { Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { type Fields, isSet, numberOf, textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Head } from '../../shell/kit/figures/Head'
import { NumberField, TextField } from '../../shell/kit/record/fields'
import { useRecord } from '../../shell/kit/record/record'
import { formatCents } from '../../shell/words/formats'
import { CommerceFormPanel } from './forms/CommerceFormPanel'
import { Entry } from './forms/Entry'
import { CentsField, FlagField, filled } from './forms/fields'
import { ReducedPanel } from './forms/ReducedPanel'
import { useCommerceForm } from './forms/use-commerce-form'
import { useEntries, Within } from './forms/Within'

/**
 * The first of each pair is the field under `providers` that holds the carrier's settings, the
 * second the name shown. `melhor_envio` is also compared by this exact text below to offer the
 * switch for tests.
 */
const carriers = [
  ['frenet', 'Frenet'],
  ['melhor_envio', 'Melhor Envio'],
] as const

/**
 * Amounts are in cents, and zero switches off the minimum and the free-delivery threshold. Every
 * zone added starts as this very object, so it must never be changed in place. That works because
 * its values are all plain; a list or record among them would be shared between zones too.
 */
const newZone = {
  ...{ name: 'Entrega local', firstZip: '', lastZip: '', priceCents: 0, freeAboveCents: 0, minimumCents: 0 },
  ...{ etaMinutes: 60, driverName: '', driverPhone: '', active: true, carrierFree: false },
}

/** What it costs to bring an order: by the shop's own drivers, or by carriers whom the cloud asks. */
export function StoreShippingPanel() {
  const form = useCommerceForm('shipping', 'Fretes e faixas de CEP salvos.')
  // `Zones` must mount with the stored list at hand. Mounted earlier, it would start its count at
  // zero, and all stored zones would then look newly added.
  if (!form.isRead)
    return (
      <ReducedPanel form={form} title="Entrega e frete" waiting="Carregando configurações…">
        Atualizar
      </ReducedPanel>
    )
  return (
    <CommerceFormPanel
      form={form}
      above="DA SUA LOJA ATÉ O CLIENTE"
      title="Frete do jeito da sua operação"
      below="O CEP e os itens da sacola definem as opções. O valor é conferido novamente antes de concluir o pedido."
      saveLabel="Salvar fretes e área atendida"
    >
      <Within field="config">
        <div className="fields">
          <TextField name="originZip" label="CEP de origem" {...filled} inputMode="numeric" maxLength={9} />
          <NumberField name="handlingDays" label="Prazo de postagem (dias)" decimals={0} max={60} />
          <CentsField name="minimumCents" label="Pedido mínimo para envio (R$; zero desativa)" />
        </div>
        <Zones />
      </Within>
      <section>
        <Head
          title="Transportadoras"
          below="Use o token da conta da própria empresa. Configure peso e embalagem na aba Catálogo de cada produto. A taxa contratada é paga pela loja mesmo quando o cliente ganha frete grátis."
        />
        <div className="store-carriers">
          <Within field="providers">
            {carriers.map(([carrier, name]) => (
              <Within key={carrier} field={carrier}>
                <Carrier name={name} hasTests={carrier === 'melhor_envio'} />
              </Within>
            ))}
          </Within>
        </div>
      </section>
    </CommerceFormPanel>
  )
}

/**
 * New zones are only ever appended and none can be moved, so the stored ones always stand before
 * the new ones. The count in `known` relies on this order; a way to reorder zones would need
 * another means of telling them apart.
 */
function Zones() {
  const { entries, change } = useEntries('zones')
  // How many zones at the head of the list were there at the first render. With 3 stored,
  // positions 0 to 2 are known and one added at position 3 is fresh.
  const [known, setKnown] = useState(entries.length)
  // Removing a stored zone moves the later ones up, so the border moves with them. From [A, B, C,
  // new] with `known` at 3, removing B leaves the new one at position 2; with `known` lowered to 2
  // it still counts as fresh. Removing a new zone leaves the border where it is.
  function remove(at: number) {
    // The next one that is added is new, whatever stood at its place.
    if (at < known) setKnown(known - 1)
    // `toSpliced` returns a copy, so the array React already holds stays untouched.
    change(zones => zones.toSpliced(at, 1))
  }
  return (
    <section>
      <Head
        title="Motoboys e entrega local"
        below="Cadastre as faixas atendidas. Taxa zero significa entrega grátis; o mínimo é calculado sobre os produtos após os descontos, sem o frete."
      />
      <ul>
        {entries.map((zone, at) => (
          <Entry
            // biome-ignore lint/suspicious/noArrayIndexKey: a zone has nothing of its own that stays.
            key={at}
            fresh={at >= known}
            title={textOf(zone.name) || 'Faixa sem nome'}
            holds={zoneText(zone)}
            tools={<IconButton icon={Trash2} label="Remover faixa" onClick={() => remove(at)} />}
          >
            <Within field="zones" at={at}>
              <Zone />
            </Within>
          </Entry>
        ))}
      </ul>
      <Button icon={Plus} onClick={() => change(zones => [...zones, newZone])}>
        Adicionar faixa de CEP
      </Button>
    </section>
  )
}

/**
 * The summary of a zone in the list. A range from 01000-000 to 01999-999 with a price of 0 that is
 * switched off reads "01000-000 a 01999-999 • grátis • desativada". With just one of the two ZIP
 * codes filled in, it stands alone without the "a", and with neither the summary begins at the
 * price.
 */
const zoneText = (zone: Fields): string =>
  [
    [zone.firstZip, zone.lastZip].map(textOf).filter(Boolean).join(' a '),
    numberOf(zone.priceCents) ? formatCents(zone.priceCents) : 'grátis',
    !isSet(zone.active) && 'desativada',
  ]
    .filter(Boolean)
    .join(' • ')

/**
 * Takes no props: the `Within` around it decides which zone these names belong to. The time limit
 * of 10,080 minutes is 7 days (7 × 24 × 60).
 */
const Zone = () => (
  <>
    <div className="fields">
      <TextField name="name" label="Nome desta entrega" {...filled} maxLength={100} />
      <TextField name="firstZip" label="CEP inicial" {...filled} inputMode="numeric" maxLength={9} />
      <TextField name="lastZip" label="CEP final" {...filled} inputMode="numeric" maxLength={9} />
      <CentsField name="priceCents" label="Taxa de entrega (R$)" />
      <CentsField name="freeAboveCents" label="Grátis a partir de (R$; zero desativa)" />
      <CentsField name="minimumCents" label="Pedido mínimo nesta faixa (R$)" />
      <NumberField name="etaMinutes" label="Prazo estimado (minutos)" decimals={0} max={10_080} />
      <TextField name="driverName" label="Motoboy responsável" maxLength={120} />
      <TextField name="driverPhone" label="Telefone do motoboy (interno)" inputMode="tel" maxLength={20} />
    </div>
    <FlagField name="active" title="Faixa ativa" />
    <FlagField name="carrierFree" title="Aplicar a condição de frete grátis também às transportadoras neste CEP" />
  </>
)

/**
 * Must be rendered inside the `Within` of its carrier, since `token`, `enabled` and `sandbox` are
 * looked up there.
 */
function Carrier({ name, hasTests }: { name: string; hasTests: boolean }) {
  // Whether a token is already held is told by `configured`, not by the token field, so the field
  // may be empty although the account is connected.
  const { record } = useRecord()
  return (
    <div>
      <Head
        title={name}
        below={
          isSet(record.configured)
            ? 'Token configurado; deixe vazio para manter.'
            : 'Conecte sua conta para consultar as opções de frete.'
        }
      />
      {/* The browser fills in a known password wherever it may, but never a new one. */}
      <TextField name="token" label={`Token ${name}`} type="password" autoComplete="new-password" />
      <FlagField name="enabled" title="Habilitar cotações" />
      {hasTests && <FlagField name="sandbox" title="Ambiente de testes" />}
    </div>
  )
}
