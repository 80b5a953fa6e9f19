/*
 * Shows the destinations for returned goods as pressable entries, with a sentence beneath about
 * what the current one does to the available stock. The parent holds the choice: a press only
 * reports through onChange, and the new value comes back as a prop that moves the pressed mark and
 * rewords the sentence.
 */
import type { GoodsDestination } from '../../../common/selling/returns'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'

const choices: readonly [GoodsDestination, string, string][] = [
  ['restock', 'Sim, pode ser vendido', 'Produto em boas condições.'],
  ['loss', 'Não, registrar perda', 'Produto sem condições de venda.'],
  ['quarantine', 'Decidir depois', 'Separar para análise, sem liberar para venda.'],
]

/** Where the goods go, and what that does to the stock. */
export const DestinationChoice = ({
  internal,
  value,
  onChange,
}: {
  internal: boolean
  value: GoodsDestination
  onChange(destination: GoodsDestination): void
}) => (
  <fieldset className="destination">
    <legend>O produto volta ao estoque disponível?</legend>
    <div className="menu">
      {choices.map(([destination, label, text]) => (
        <MenuEntry
          key={destination}
          small={text}
          aria-pressed={destination === value}
          onClick={() => onChange(destination)}
        >
          <b>{label}</b>
        </MenuEntry>
      ))}
    </div>
    <small className="quiet">{stockText(internal, value)}</small>
  </fieldset>
)

/**
 * Loss and quarantine share one sentence, as neither puts goods on sale. For internal goods
 * 'restock' changes nothing and the others take the quantity out; from a customer 'restock' adds
 * it.
 */
function stockText(internal: boolean, destination: GoodsDestination): string {
  if (internal)
    return destination === 'restock'
      ? 'O estoque disponível permanece igual; este item já pertence à loja.'
      : 'A quantidade será retirada do estoque disponível da loja.'
  return destination === 'restock'
    ? 'A quantidade recebida será somada ao estoque disponível.'
    : 'O estoque disponível não aumenta com este retorno.'
}
