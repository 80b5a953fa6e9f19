/*
 * Draws the delivery panel: a heading that depends on whether lines are chosen, a folded form for
 * data shared by several products, the refusal, and the roll of lines. It keeps no state of its
 * own; values and changes go through the entry that is handed in. The shared form edits
 * entry.delivery, and its button calls applyDelivery for the chosen lines; it is disabled while
 * there are none.
 */
import { ChevronDown, Trash2 } from 'lucide-react'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { ArrivedRoll } from './ArrivedRoll'
import { DeliveryFields } from './DeliveryFields'
import type { StockEntry } from './use-stock-entry'

/** The delivery beside the catalog. */
export function Arrived({ entry, onCurrent }: { entry: StockEntry; onCurrent(key: string): void }) {
  // Opening a line goes through onCurrent and not straight to entry.choose, because the dialog
  // then also moves the focus to the quantity. The refusal stands outside the folded part, so it
  // shows while that is closed.
  const { lines, delivery, refusal } = entry
  return (
    <section className="aside" aria-label="Itens da entrada">
      {lines.length ? (
        <Head
          above="ITENS DA ENTRADA"
          title={`${lines.length} selecionado(s)`}
          below="Saldo previsto; o lançamento usa o saldo atualizado ao salvar."
        >
          <IconButton icon={Trash2} label="Limpar seleção" onClick={entry.clear} />
        </Head>
      ) : (
        <Head
          above="ENTRADA DE ESTOQUE"
          title="O que chegou ao seu estoque?"
          below="Informe somente a quantidade que chegou. A entrada será somada ao saldo atual, não substituirá o estoque."
        />
      )}
      <details>
        <summary>
          <span className="two">
            Fornecedor, lote e datas
            <small>Opcional · aplicar a vários produtos</small>
          </span>
          <Icon of={ChevronDown} />
        </summary>
        <Head title="Dados para vários produtos" below="Preencha uma vez e aplique aos selecionados." />
        <DeliveryFields
          of={delivery}
          onChange={entry.setDelivery}
          labels={{ purchase: 'Compra', newSupplier: 'Nome do fornecedor', lot: 'Opcional' }}
        >
          <Button disabled={!lines.length} onClick={entry.applyDelivery}>
            Aplicar aos {lines.length}
          </Button>
        </DeliveryFields>
      </details>
      <Notice type="error">{refusal}</Notice>
      <ArrivedRoll
        lines={lines}
        current={entry.current?.key}
        onCurrent={onCurrent}
        onChange={entry.change}
        onRemove={entry.remove}
      />
    </section>
  )
}
