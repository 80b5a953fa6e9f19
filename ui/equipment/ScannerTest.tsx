import { CircleCheck, TriangleAlert } from 'lucide-react'
import { type FormEvent, useRef, useState } from 'react'
import { type Fields, numberOf, textOf } from '../../common/fields'
import { currency } from '../../common/money'
import { formatWeight } from '../pos/measures'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { Button } from '../shell/kit/buttons/Button'
import { Icon } from '../shell/kit/buttons/Icon'
import { Field } from '../shell/kit/fields/Field'
import { Head } from '../shell/kit/figures/Head'
import { Tag } from '../shell/kit/figures/Tag'
import { notify } from '../shell/kit/notices/notify'
import { useRun } from '../shell/use-run'
import { formatQuantity3 } from '../shell/words/formats'

type Found = { query: string; product?: Fields; weight?: number; error?: string }

/** In the order in which the till asks, so that what is read here is what is sold there. */
async function find(query: string): Promise<Found> {
  const exact = await rendererApi.invoke('pos:product-find', { query, exactOnly: true })
  if (exact) return { query, product: exact }
  const label = await rendererApi.invoke('scale:parse-barcode', { barcode: query })
  if (label.matched) return { query, product: label.product, weight: label.quantity }
  return { query, product: (await rendererApi.invoke('pos:product-find', { query })) ?? undefined }
}

export function ScannerTest() {
  const [text, setText] = useState('')
  const [found, setFound] = useState<Found>()
  const { busy, run } = useRun()
  const field = useRef<HTMLInputElement>(null)

  function test(event: FormEvent) {
    event.preventDefault()
    const query = text.trim()
    if (!query) return
    // The next code takes the place of this one.
    field.current?.select()
    run('scanner', async () => {
      try {
        const answer = await find(query)
        setFound(answer)
        if (answer.product) notify(`Leitor reconheceu: ${textOf(answer.product.name)}`)
        else notify(`Código ${query} lido, mas nenhum produto foi encontrado.`, 'warning')
      } catch (failure) {
        setFound({ query, error: errorMessage(failure) })
        throw failure
      }
    })
  }

  return (
    <section>
      <Head
        title="Leitor de código de barras USB"
        below="Não exige driver dentro do PDV quando o leitor funciona como teclado."
      >
        <Tag type="success">Pronto</Tag>
      </Head>
      <form className="scanner-test" onSubmit={test}>
        <Field label="Teste o leitor" hint="Clique no campo e leia um código. O Enter do leitor fará a busca.">
          <input
            ref={field}
            className="input"
            data-codes
            // biome-ignore lint/a11y/noAutofocus: whoever opens this has a scanner in their hand.
            autoFocus
            autoComplete="off"
            placeholder="Leia ou digite código de barras, SKU ou nome"
            value={text}
            onChange={event => setText(event.target.value)}
          />
        </Field>
        <Button type="submit" busy={busy !== '' && 'Buscando...'}>
          Testar
        </Button>
      </form>
      {found && <Answer of={found} />}
      <ul className="bill">
        <li>Use modo teclado/HID no leitor</li>
        <li>Configure sufixo Enter</li>
        <li>Mantenha código único por produto</li>
        <li>No PDV, a leitura adiciona o item rapidamente</li>
      </ul>
    </section>
  )
}

function Answer({ of: { query, product, weight, error } }: { of: Found }) {
  const code = product && (textOf(product.barcode) || textOf(product.sku) || query)
  return (
    <div className={`notice ${product ? 'success' : 'warning'}`} role="status">
      <Icon of={product ? CircleCheck : TriangleAlert} />
      <p className="two">
        <b>{product ? textOf(product.name) : 'Código lido, produto não encontrado'}</b>
        <small>
          {product
            ? `${code} • ${currency(product.price)} • estoque ${formatQuantity3(numberOf(product.stock))}${weight ? ` • etiqueta com ${formatWeight(weight)}` : ''}`
            : error || `Cadastre o código “${query}” no produto.`}
        </small>
      </p>
    </div>
  )
}
