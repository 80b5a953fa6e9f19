import '../suppliers.css'
import { Package, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import type { PricedProduct } from '../../../../main/stock/suppliers/price-catalog'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { confirmAction } from '../../../shell/kit/dialogs/confirm-action'
import { Dialog } from '../../../shell/kit/dialogs/Dialog'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { RequestFailed } from '../../../shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useAction, useRequest } from '../../../shell/request'
import { formatQuantity3 } from '../../../shell/words/formats'
import { draftOf, emptyDraft, requestOf } from './draft'
import { PriceForm } from './PriceForm'

/** What one supplier sells, under which code and at which price. */
export function SupplierPriceCatalogDialog({
  supplier,
  onClose,
}: {
  supplier: { id: number; name: string }
  onClose(): void
}) {
  const [draft, setDraft] = useState(emptyDraft)
  const listed = useRequest('supplier-products:list', { supplierId: supplier.id })
  const save = useAction('supplier-products:save', () => {
    setDraft(emptyDraft)
    notify('Produto e preço vinculados ao fornecedor')
  })
  const remove = useAction('supplier-products:delete', () => notify('Vínculo removido'))
  const busy = save.busy || remove.busy

  async function submit() {
    await save(requestOf(draft, supplier.id))
    // A price stands although a fiscal code of its product was refused.
    listed.reload()
  }

  async function drop({ id, product_name }: PricedProduct) {
    if (!(await confirmAction(`Remover “${product_name}” dos produtos deste fornecedor?`))) return
    await remove({ id })
    listed.reload()
  }

  const columns: Column<PricedProduct>[] = [
    {
      key: 'product',
      label: 'Produto',
      cell: ({ product_name, barcode, sku }) => (
        <span className="two">
          {product_name}
          <small className="quiet">{barcode || sku || 'Sem código'}</small>
        </span>
      ),
    },
    { key: 'code', label: 'Código', cell: ({ supplier_code }) => <span className="code">{supplier_code || '—'}</span> },
    {
      key: 'price',
      label: 'Custo fornecedor',
      number: true,
      cell: ({ unit_cost, current_cost }) => (
        <span className="two">
          {moneyText(unit_cost, 4)}
          <small className="quiet">atual {moneyText(current_cost, 4)}</small>
        </span>
      ),
    },
    {
      key: 'least',
      label: 'Pedido mínimo',
      number: true,
      cell: ({ min_order_quantity, unit }) => `${formatQuantity3(min_order_quantity)} ${unit || 'UN'}`,
    },
    {
      key: 'fiscal',
      label: 'Fiscal',
      cell: ({ ncm, cfop, csosn, cst }) => (
        <span className="two">
          {ncm ? `NCM ${ncm}` : 'NCM pendente'}
          <small className="quiet">
            {cfop ? `CFOP ${cfop}` : 'CFOP não informado'} •{' '}
            {csosn ? `CSOSN ${csosn}` : cst ? `CST ${cst}` : 'tributação pendente'}
          </small>
        </span>
      ),
    },
    {
      key: 'actions',
      label: 'Ações',
      cell: row => (
        <span className="row-actions">
          <IconButton icon={Pencil} label="Editar" disabled={busy} onClick={() => setDraft(draftOf(row))} />
          <IconButton icon={Trash2} label="Remover" disabled={busy} onClick={() => drop(row)} />
        </span>
      ),
    },
  ]
  return (
    <Dialog
      title={`Produtos e preços • ${supplier.name}`}
      extraWide
      className="side desk supplier-prices"
      initialFocus='.aside [role="combobox"]'
      busy={busy}
      onClose={onClose}
      onSubmit={submit}
      actions={
        <>
          <Button onClick={onClose} disabled={busy} shortcut="Esc">
            Fechar
          </Button>
          <Notice of={save} />
          <NextStep type="submit" busy={save.busy && 'Salvando...'} shortcut="Enter">
            Vincular produto
          </NextStep>
        </>
      }
    >
      <section className="work">
        <Head
          above="PRODUTOS VINCULADOS"
          title="Preços deste fornecedor"
          below="Vincule seus produtos ao código e custo praticado por este fornecedor. O histórico do produto não é apagado."
        />
        <Notice of={remove} />
        {listed.error ? (
          <RequestFailed error={listed.error} onRetry={listed.reload} />
        ) : (
          <Table
            columns={columns}
            rows={listed.data}
            rowKey={({ id }) => id}
            current={listed.data?.find(({ product_id }) => product_id === draft.product?.id)?.id}
            empty={
              <EmptyState
                icon={Package}
                title="Nenhum produto vinculado"
                text="Cadastre o preço praticado por este fornecedor."
              />
            }
          />
        )}
      </section>
      <section className="aside">
        <PriceForm draft={draft} onChange={setDraft} />
      </section>
    </Dialog>
  )
}
