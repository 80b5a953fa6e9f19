/*
 * Lists the chosen pieces with their quantities, asks for the reason, and offers earlier exchanges
 * of the same receipt below. It keeps no state of its own: changes go out through count, remove
 * and explain, and come back in chosen. The controls are disabled while a request runs, so the
 * selection cannot be changed here meanwhile.
 */
import { X } from 'lucide-react'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { type Exchange, otherReason } from './use-exchange'

/**
 * The options have no value attribute, so the visible text is itself what lands in chosen.reason;
 * rewording one changes the recorded reason. The last one is shared with use-exchange because it
 * is recognised by comparing the text, as the hint below does.
 */
const reasons = ['Tamanho não serviu', 'Troca de cor ou modelo', 'Presente', 'Defeito na peça', otherReason]

/** What leaves, and why. */
export function PickedPieces({ state }: { state: Exchange }) {
  // Needs a loaded sale for its history, which the 'pieces' step guarantees. explain receives only
  // the field that changed, either reason or details. Quantities start at 1, so a piece leaves the
  // list by its remove button and not by counting down to zero.
  const { chosen, count, remove, explain, busy, sale, show } = state
  return (
    <>
      {chosen.picked.length > 0 && (
        <ul className="picked-pieces" aria-label="Peças escolhidas">
          {chosen.picked.map(({ key, name, quantity }) => (
            <li key={key}>
              <span>{name}</span>
              <NumberInput
                ariaLabel={`Quantidade de ${name}`}
                step={1}
                min={1}
                decimals={0}
                disabled={!!busy}
                value={quantity}
                onValueChange={quantity => count(key, quantity)}
              />
              <IconButton icon={X} label={`Remover ${name}`} disabled={!!busy} onClick={() => remove(key)} />
            </li>
          ))}
        </ul>
      )}
      <Field label="Motivo da troca" hint={chosen.reason === otherReason && 'Descreva o motivo no campo abaixo.'}>
        <select
          className="input"
          disabled={!!busy}
          value={chosen.reason}
          onChange={event => explain({ reason: event.target.value })}
        >
          <option value="">Selecione o motivo</option>
          {reasons.map(reason => (
            <option key={reason}>{reason}</option>
          ))}
        </select>
      </Field>
      <Field label="Detalhes do motivo">
        <input
          className="input"
          maxLength={300}
          autoComplete="off"
          placeholder="Ex.: cliente precisa do tamanho M"
          disabled={!!busy}
          value={chosen.details}
          onChange={event => explain({ details: event.target.value })}
        />
      </Field>
      {sale!.history.length > 0 && (
        <section>
          <h3>Trocas desse cupom</h3>
          <div className="menu">
            {sale!.history.map(receipt => (
              <button key={receipt.returnId} type="button" disabled={!!busy} onClick={() => show(receipt)}>
                {receipt.number} • {receipt.reason}
              </button>
            ))}
          </div>
        </section>
      )}
    </>
  )
}
