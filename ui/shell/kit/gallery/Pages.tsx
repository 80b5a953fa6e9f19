/*
 * Shows figures, charts, settings and PIN entry side by side, filled with sample values. Most of
 * it is fixed; a few controls are live and keep their value in the component's state. Each of
 * those gets its value from there and writes the new one back through its change callback. The PIN
 * field and the PIN pad share one value, so what is entered in one reaches the other.
 */
import { useState } from 'react'
import { Button } from '../buttons/Button'
import { NextStep } from '../buttons/NextStep'
import { PinPad } from '../buttons/PinPad'
import { OnOff } from '../choices/OnOff'
import { Setting } from '../choices/Setting'
import { Field } from '../fields/Field'
import { moneyText } from '../fields/money-text'
import { NumberInput } from '../fields/NumberInput'
import { PinInput495 } from '../fields/PinInput495'
import { type QuickAddress, QuickAddress527 } from '../fields/QuickAddress527'
import { BarChart } from '../figures/BarChart'
import { EvolutionChart } from '../figures/EvolutionChart'
import { Head } from '../figures/Head'
import { Initials } from '../figures/Initials'
import { RingChart } from '../figures/RingChart'
import { Tag } from '../figures/Tag'

/**
 * Each key names a field of the rows in the week below; the chart gets both lists, so renaming a
 * field means changing both places.
 */
const lines = [
  { key: 'sold', label: 'Vendido', color: 'var(--text)' },
  { key: 'received', label: 'Recebido', color: 'var(--money)' },
]
/**
 * Builds one row a day from the sold amounts. The index gives the date and the gap between sold
 * and received, which grows by 240 a day: index 0 is 2026-03-10 with both at 3120.85, and index 2
 * is 2026-03-12 with 5208.30 sold and 4728.30 received. Adding 10 keeps the day at two digits, as
 * the date format needs, for up to 22 amounts in March.
 */
const week = [3120.85, 4022.45, 5208.3, 4439.4, 4812.3].map((sold, at) => ({
  key: `2026-03-${10 + at}`,
  sold,
  received: sold - 240 * at,
}))

export function Pages() {
  // Held here and not in the field, because two controls edit it. The field reports an input
  // event, from which the text is taken, while the pad hands over the new value itself.
  const [pin, setPin] = useState('')
  // On counts as the usual state: the setting is marked as changed as soon as this is false.
  const [sound, setSound] = useState(true)
  const [margin, setMargin] = useState(50)
  // Only the postal code is filled in at the start, which the address type allows. The field hands
  // back a whole address, and that replaces the object kept here.
  const [address, setAddress] = useState<QuickAddress>({ zipCode: '19990-010' })
  // The sample figures hang together and are typed in by hand. The cost bar starts at 1151.79 and
  // is 3660.51 long, so it ends at 4812.30, the amount shown as sold. The eight parts of the ring
  // add up to the 67740.80 written in its middle; changing one part means changing that total too.
  // Their values pass through Number because the mixed label and value arrays are typed as string
  // or number.
  return (
    <div className="columns">
      <div className="stack">
        <Head above="SEU DIA EM FOCO" title="O que precisa de atenção?">
          <Button look="ghost">Pedir um relatório</Button>
        </Head>
        <div className="figures">
          <button type="button">
            Vendido no período<b>4.812,30</b>
            <small>Abrir financeiro</small>
          </button>
          <button type="button" className="warning">
            Fiados vencidos<b>486,00</b>
            <small>Conferir saldo e cobrar</small>
          </button>
        </div>
        <BarChart
          bars={[
            { label: 'Vendas brutas', detail: 'Descontos: R$ 178,30', figure: '4.978,60', value: 4978.6 },
            { label: 'Custos e gastos totais', figure: '3.660,51', value: 3660.51, from: 1151.79, tone: 'less' },
            { label: 'Resultado estimado', figure: '1.151,79', value: 1151.79, tone: 'gain' },
            { label: 'Resultado estimado', figure: '−240,00', value: -240 },
          ]}
        />
        <RingChart
          parts={[
            ['PIX', 23918.4],
            ['Débito', 15106.25],
            ['Dinheiro', 11952.3],
            ['Crédito', 8744.95],
            ['Fiado', 3218.9],
            ['Vale', 2100],
            ['Boleto', 1800],
            ['Outros', 900],
          ].map(([label, value]) => ({
            label,
            figure: moneyText(value),
            value: Number(value),
            detail: '12 pedido(s)',
          }))}
        >
          <b>{moneyText(67740.8)}</b>
          <small>1688 pedidos</small>
        </RingChart>
        <EvolutionChart rows={week} series={lines} label="Vendido e recebido" details={() => '126 venda(s)'} />
        <div className="bill">
          <div>
            <Initials of="Juliana Alves" />
            <p className="two">
              Juliana Alves<small>Operador de caixa</small>
            </p>
            <Tag>PRÓPRIO CAIXA</Tag>
          </div>
          <div>
            <p className="two">
              Vendas do dia<small>126 venda(s)</small>
            </p>
            <b>4.812,30</b>
          </div>
        </div>
        <QuickAddress527 value={address} onChange={setAddress} />
      </div>
      <div className="settings">
        <Setting
          title="Tocar som nas notificações importantes"
          hint="Desative para manter os avisos no sininho sem emitir som."
          changed={!sound}
        >
          <OnOff on={sound} onChange={setSound} />
        </Setting>
        <Setting
          title="Permitir venda mesmo sem estoque"
          hint={
            <>
              <b>Regra única definida no Host</b> para venda normal, combos, mesas, comandas e checkout.
            </>
          }
          locked
        >
          {/* biome-ignore lint/a11y/useAriaPropsForRole: a checkbox says itself whether it is on. */}
          <input type="checkbox" role="switch" defaultChecked disabled />
        </Setting>
        <Setting title="Margem padrão sobre custo (%)" hint="A margem é aplicada quando você informa o custo.">
          <NumberInput value={margin} onValueChange={setMargin} decimals={2} ariaLabel="Margem" />
        </Setting>
      </div>
      <div className="stack corners">
        <Field label="PIN">
          <PinInput495 value={pin} onChange={event => setPin(event.target.value)} />
        </Field>
        <PinPad value={pin} onChange={setPin} />
        <NextStep shortcut="Enter" hint="confirma o PIN e abre o caixa">
          Entrar no PDV
        </NextStep>
        <NextStep busy="Salvando..." />
        <NextStep disabled>Salvar configurações</NextStep>
      </div>
    </div>
  )
}
