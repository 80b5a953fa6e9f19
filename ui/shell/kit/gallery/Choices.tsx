/*
 * Draws a table of choice controls in each of their states, and under it live samples that can be
 * tried. The samples are controlled: the current payment way, shelf, period and open panel are
 * held in the main component, handed down as values and changed through the callbacks. The
 * controls in the table share none of that state; they start from their own defaults or, for tabs
 * and menu entries, from small helpers that turn two flags into props.
 */
import { Banknote, Check as CheckSign, CreditCard, NotebookPen, QrCode } from 'lucide-react'
import { useId, useState } from 'react'
import { Button } from '../buttons/Button'
import { Keys } from '../buttons/Keys'
import { WhatsAppIcon } from '../buttons/WhatsAppIcon'
import { Check } from '../choices/Check'
import { MenuEntry } from '../choices/MenuEntry'
import { PopupPanel } from '../choices/PopupPanel'
import { Segmented } from '../choices/Segmented'
import { Switch } from '../choices/Switch'
import { Tabs } from '../choices/Tabs'
import { Tag } from '../figures/Tag'
import { State, States } from './States'

/**
 * The id is what the state holds and what marks the chosen key, so ids must differ; debit and
 * credit share an icon and are told apart by id, label and shortcut.
 */
const ways = [
  { id: 'cash', label: 'Dinheiro', icon: Banknote, shortcut: 'F1' },
  { id: 'pix', label: 'PIX', icon: QrCode, shortcut: 'F3' },
  { id: 'debit', label: 'Débito', icon: CreditCard, shortcut: 'F5' },
  { id: 'credit', label: 'Crédito', icon: CreditCard, shortcut: 'F9' },
  { id: 'later', label: 'Fiado', icon: NotebookPen, shortcut: 'F12' },
]
/**
 * Value and label are the same word, so the shelf held in state is also the text on the tab.
 */
const shelves = ['Bebidas', 'Frios', 'Limpeza', 'Padaria'].map(name => ({ value: name, label: name }))

export function Choices() {
  // Must be one of the ids in the list above, not a label such as "PIX"; otherwise no key matches
  // at the start.
  const [way, setWay] = useState('pix')
  const [shelf, setShelf] = useState('Bebidas')
  const [period, setPeriod] = useState('Hoje')
  // The open state of the panel is kept here, and the panel reports each change through its
  // callback.
  const [filtering, setFiltering] = useState(false)
  // The others in each row follow the last three headings in order: chosen, disabled, error. The
  // tab and menu rows give only the first two, so they have no error sample.
  return (
    <>
      <States of={['Rest', 'Hover', 'Focus', 'Pressed', 'Chosen', 'Disabled', 'Error']}>
        <State
          name="Check"
          rest={<Check>Com CPF</Check>}
          others={[
            <Check key="on" defaultChecked>
              Com CPF
            </Check>,
            <Check key="off" defaultChecked disabled>
              Com CPF
            </Check>,
            <Check key="wrong" aria-invalid>
              Com CPF
            </Check>,
          ]}
        />
        <State
          name="One of some"
          rest={<Check type="radio">Retirada</Check>}
          others={[
            <Check key="on" type="radio" defaultChecked>
              Retirada
            </Check>,
            <Check key="off" type="radio" defaultChecked disabled>
              Retirada
            </Check>,
            <Check key="wrong" type="radio" aria-invalid>
              Retirada
            </Check>,
          ]}
        />
        <State
          name="Switch"
          rest={<Switch>Treino</Switch>}
          others={[
            <Switch key="on" defaultChecked>
              Treino
            </Switch>,
            <Switch key="off" defaultChecked disabled>
              Treino
            </Switch>,
            <Switch key="wrong" aria-invalid>
              Treino
            </Switch>,
          ]}
        />
        <State
          name="Tab, category"
          rest={<Category />}
          others={[<Category key="on" chosen />, <Category key="off" disabled />]}
        />
        <State name="Menu" rest={<Entry />} others={[<Entry key="on" chosen />, <Entry key="off" disabled />]} />
      </States>
      <div className="samples">
        <Tabs label="Categorias" tabs={shelves} value={shelf} onChange={setShelf} />
        <Segmented
          label="Período"
          choices={['Hoje', 'Semana', 'Mês'].map(name => ({ value: name, label: name }))}
          value={period}
          onChange={setPeriod}
        />
        <PopupPanel label="Filtros" name="Filtros" open={filtering} onOpen={setFiltering}>
          <Check>Somente pagas</Check>
        </PopupPanel>
      </div>
      <div className="samples">
        <p>
          <Tag>Orçamento</Tag>
          <Tag type="info">3× próximo produto</Tag>
          <Tag type="success" icon={CheckSign}>
            Paga
          </Tag>
          <Tag type="warning">Aguardando PIX</Tag>
          <Tag type="error">Cancelada</Tag>
        </p>
        <Button>
          <WhatsAppIcon />
          Enviar
        </Button>
        <Keys label="Formas de pagamento" keys={ways} chosen={way} onPress={setWay} />
      </div>
    </>
  )
}

/**
 * With neither flag set, the sample is at rest.
 */
type Look = { chosen?: boolean; disabled?: boolean }

/**
 * A row of tabs holding a single one, for the state table.
 */
function Category({ chosen, disabled }: Look) {
  // The generated id gives each sample a tab value of its own, so the three on the page cannot be
  // confused with one another.
  const tab = { value: useId(), label: 'Bebidas', disabled }
  // Being chosen is not a flag on the tab: it comes from the group's value being equal to the
  // tab's. The change handler does nothing, so a press leaves the sample in the state it is meant
  // to show.
  return <Tabs label="Categoria" tabs={[tab]} value={chosen ? tab.value : ''} onChange={() => {}} />
}

function Entry({ chosen, disabled }: Look) {
  // A false flag becomes undefined, which makes React leave the attribute out. Passing false would
  // write aria-pressed="false" and announce the entry as a toggle that is off.
  return (
    <div className="menu">
      <MenuEntry icon={CreditCard} shortcut="F5" aria-pressed={chosen || undefined} disabled={disabled}>
        Débito
      </MenuEntry>
    </div>
  )
}
