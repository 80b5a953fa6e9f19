/*
 * Lays out buttons and input fields as a table, one row per control and one column per state.
 * Samples at rest that need a value from outside are wrapped in small components with their own
 * state, so they can really be edited. Their disabled and wrong versions get a constant value and
 * a handler that drops changes, which keeps them in the state on show. Native inputs and selects,
 * and the PIN field, start from a default and need no such wrapper.
 */
import { LoaderCircle, Printer } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../buttons/Button'
import { Icon } from '../buttons/Icon'
import { IconButton } from '../buttons/IconButton'
import { ClockInput } from '../fields/ClockInput'
import { DateInput } from '../fields/DateInput'
import { MoneyInput } from '../fields/MoneyInput'
import { NumberInput } from '../fields/NumberInput'
import { PinInput495 } from '../fields/PinInput495'
import { State, States } from './States'

/**
 * Stands in for the change handler where a value must stay as given: the money samples, for
 * instance, are passed 12.5 on every render, whatever is typed.
 */
const ignore = () => {}
/**
 * One set of options for all three selects. React elements are only descriptions, so the same
 * constant can be rendered in several places and each select still gets option nodes of its own.
 */
const category = (
  <>
    <option>Mercearia</option>
    <option>Bebidas</option>
  </>
)

/**
 * Holds no state itself, so an edit in one sample renders that sample again and not the table.
 */
export function Fields() {
  // The others in each row stand for disabled, busy and error, in that order, as in the last three
  // headings. A null keeps the place of a state that a control is not shown in: buttons have no
  // error, and most fields have no busy look. Leaving the null out would move the next sample
  // under the wrong heading.
  return (
    <States of={['Rest', 'Hover', 'Focus', 'Pressed', 'Disabled', 'Busy', 'Error']}>
      <State
        name="Next step"
        rest={<Button look="primary">Concluir</Button>}
        others={[
          <Button key="off" look="primary" disabled>
            Concluir
          </Button>,
          <Button key="busy" look="primary" busy="Salvando..." />,
          null,
        ]}
      />
      <State
        name="Button"
        rest={<Button>Voltar</Button>}
        others={[
          <Button key="off" disabled>
            Voltar
          </Button>,
          <Button key="busy" busy="Buscando..." />,
          null,
        ]}
      />
      <State
        name="Quiet"
        rest={<Button look="ghost">Editar</Button>}
        others={[
          <Button key="off" look="ghost" disabled>
            Editar
          </Button>,
          <Button key="busy" look="ghost" busy="Abrindo..." />,
          null,
        ]}
      />
      <State
        name="No way back"
        rest={<Button danger>Cancelar</Button>}
        others={[
          <Button key="off" danger disabled>
            Cancelar
          </Button>,
          <Button key="busy" danger busy="Validando..." />,
          null,
        ]}
      />
      <State
        name="Icon"
        rest={<IconButton icon={Printer} label="Imprimir" />}
        others={[
          <IconButton key="off" icon={Printer} label="Imprimir" disabled />,
          <IconButton key="busy" icon={Printer} label="Imprimir" busy />,
          null,
        ]}
      />
      <State
        name="Text"
        rest={<Text />}
        others={[
          <Text key="off" disabled />,
          <span key="busy" className="input" aria-busy="true">
            <input defaultValue="Ana Souza" aria-label="Exemplo" />
            <Icon of={LoaderCircle} />
          </span>,
          <Text key="wrong" aria-invalid />,
        ]}
      />
      <State
        name="Money"
        rest={<Money />}
        others={[
          <MoneyInput key="off" value={12.5} onValueChange={ignore} disabled />,
          null,
          <MoneyInput key="wrong" value={12.5} onValueChange={ignore} aria-invalid />,
        ]}
      />
      <State
        name="Number"
        rest={<Quantity />}
        others={[
          <NumberInput key="off" value={2} onValueChange={ignore} step={1} disabled />,
          null,
          <NumberInput key="wrong" value={2} onValueChange={ignore} step={1} aria-invalid />,
        ]}
      />
      <State
        name="PIN"
        rest={<PinInput495 defaultValue="4821" aria-label="PIN" />}
        others={[
          <PinInput495 key="off" defaultValue="4821" aria-label="PIN" disabled />,
          null,
          <PinInput495 key="wrong" defaultValue="4821" aria-label="PIN" aria-invalid />,
        ]}
      />
      <State
        name="Date"
        rest={<Day />}
        others={[
          <DateInput key="off" className="input" value="2026-03-14" onDate={ignore} aria-label="Dia" disabled />,
          null,
          <DateInput key="wrong" className="input" value="2026-03-14" onDate={ignore} aria-label="Dia" aria-invalid />,
        ]}
      />
      <State
        name="Clock"
        rest={<Clock />}
        others={[
          <ClockInput key="off" value="06:30" onChange={ignore} aria-label="Início" disabled />,
          null,
          <ClockInput key="wrong" value="25:00" onChange={ignore} aria-label="Início" aria-invalid />,
        ]}
      />
      <State
        name="Select"
        rest={
          <select className="input" aria-label="Categoria">
            {category}
          </select>
        }
        others={[
          <select key="off" className="input" aria-label="Categoria" disabled>
            {category}
          </select>,
          null,
          <select key="wrong" className="input" aria-label="Categoria" aria-invalid="true">
            {category}
          </select>,
        ]}
      />
    </States>
  )
}

/**
 * Takes only the two states the table shows; at rest neither is passed and the input gets no extra
 * attribute.
 */
function Text(state: { disabled?: boolean; 'aria-invalid'?: boolean }) {
  // The text is a default, so the browser keeps what is typed and no state is needed here. The
  // spread comes last, so a passed state would win over an attribute of the same name.
  return <input className="input" defaultValue="Ana Souza" aria-label="Exemplo" {...state} />
}

function Money() {
  // Null is part of the type because the money field can report that there is no amount; a plain
  // number state would not accept its callback.
  const [value, setValue] = useState<number | null>(12.5)
  return <MoneyInput value={value} onValueChange={setValue} />
}

function Quantity() {
  // Unlike the amount above, this is always a number, so the callback has no null to pass on.
  const [value, setValue] = useState(2)
  // The name for screen readers goes in through the component's own ariaLabel prop, not through
  // aria-label as in the fields around it.
  return <NumberInput value={value} onValueChange={setValue} step={1} ariaLabel="Quantidade" />
}

function Day() {
  // The day is kept as text, year first with two-digit month and day, and not as a Date object.
  const [day, setDay] = useState('2026-03-14')
  // The setter is passed directly, so the callback delivers the new day itself and not an event.
  return <DateInput className="input" value={day} onDate={setDay} aria-label="Dia" />
}

function Clock() {
  // Hours and minutes as text. The wrong sample in the table uses "25:00", an hour beyond 23.
  const [time, setTime] = useState('06:30')
  // Although it is called onChange, it hands over the new text and not a DOM event, which is why
  // the setter fits without a wrapper.
  return <ClockInput value={time} onChange={setTime} aria-label="Início" />
}
