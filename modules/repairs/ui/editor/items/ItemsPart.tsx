import { Plus } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { MoneyField } from '../../../../../ui/shell/kit/record/fields'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import { itemsIn } from '../form'
import { CatalogPicker } from './CatalogPicker'
import { ItemsTable } from './ItemsTable'
import { freeItem, withPicks } from './picks'

/** What the repair takes and costs. Once it was charged, only a return changes it. */
export function ItemsPart({ charged }: { charged: boolean }) {
  const { edit } = useRecord()
  const place = useRef<HTMLFieldSetElement>(null)
  const [added, count] = useState(0)
  // Its price is what only this person knows. The row is there once it is drawn.
  useLayoutEffect(() => {
    if (added) [...place.current!.querySelectorAll<HTMLElement>('[name="unitPrice"]')].at(-1)?.focus()
  }, [added])

  function add(type: 'service' | 'part') {
    edit(form => ({ ...form, items: [...itemsIn(form), freeItem(type)] }))
    count(times => times + 1)
  }

  return (
    <fieldset ref={place} className="repair-items" disabled={charged}>
      <p className="remark">
        Itens do catálogo usam o tipo do cadastro. Mão de obra livre é serviço; peça livre é mercadoria. Cadastre a peça
        para controlar seu estoque.
      </p>
      <div className="tools">
        <CatalogPicker onAdd={picks => edit(form => ({ ...form, items: withPicks(itemsIn(form), picks) }))} />
        <Button icon={Plus} onClick={() => add('service')}>
          Mão de obra
        </Button>
        <Button icon={Plus} onClick={() => add('part')}>
          Peça livre
        </Button>
      </div>
      <ItemsTable onMore={() => add('service')} />
      <div className="fields repair-fields">
        <MoneyField name="discount" label="Desconto" disabled={charged} />
      </div>
    </fieldset>
  )
}
