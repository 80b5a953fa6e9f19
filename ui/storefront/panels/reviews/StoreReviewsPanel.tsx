/*
 * Lists the reviews of the store's products and shows one of them beside the list, with its
 * photos, a field for the reply and the two decisions. The rows come from `read`; a decision goes
 * out through `write` and is followed by a reload, which brings the new standing. The review shown
 * is worked out at every render from the row last pressed and the rows at hand. Typed replies wait
 * in the panel's state until a decision sends them.
 */
import '../panels.css'
import { RefreshCw, Star } from 'lucide-react'
import { useRef, useState } from 'react'
import { type Fields, listOf, numberOf, textOf } from '../../../../common/fields'
import { storedList } from '../../../../common/json'
import { safeHttpUrl } from '../../../../common/web-address'
import { Button } from '../../../shell/kit/buttons/Button'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Kbd } from '../../../shell/kit/buttons/Kbd'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { useListKeys } from '../../../shell/kit/lists/use-list-keys'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useAction, useRequest } from '../../../shell/request'

const standings = {
  pending: { type: 'warning', text: 'Aguardando moderação' },
  approved: { type: 'success', text: 'Publicada' },
  rejected: { type: undefined, text: 'Não publicada' },
} as const

function Standing({ of: { status } }: { of: Fields }) {
  // A status that is missing or not in the table is shown as waiting, so it never passes for
  // published.
  const { type, text } = standings[status as keyof typeof standings] ?? standings.pending
  return <Tag type={type}>{text}</Tag>
}

/** "Camiseta • ★★★★" */
const ratedProduct = ({ product_name, rating }: Fields): string =>
  `${textOf(product_name)} • ${'★'.repeat(Math.min(5, Math.max(0, Math.round(numberOf(rating)))))}`

/**
 * `verified` is read as a number: 1 adds the mark, 0 leaves the name alone.
 */
const authorOf = ({ display_name, verified }: Fields): string =>
  textOf(display_name) + (numberOf(verified) ? ' • Compra verificada' : '')

const columns: Column<Fields>[] = [
  {
    key: 'review',
    label: 'Avaliação',
    cell: review => (
      <span className="two">
        {ratedProduct(review)}
        <small className="quiet">{authorOf(review)}</small>
      </span>
    ),
  },
  { key: 'standing', label: 'Situação', cell: review => <Standing of={review} /> },
]

/** What customers think of the goods. Nothing of it is public before somebody here has read it. */
export function StoreReviewsPanel() {
  // Reading and deciding share one channel, and `path` tells them apart.
  const read = useRequest('commerce433:request', { path: 'reviews' })
  const write = useAction('commerce433:request')
  // An id and not the row itself, since a reload brings new row objects. It is empty until a row
  // is chosen or a decision is made.
  const [pressed, press] = useState('')
  // Typed replies by review id, so that going to another review and back loses none of them. They
  // last only as long as the panel is mounted.
  const [replies, setReplies] = useState<Record<string, string>>({})
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner })

  // Undefined until the first answer, which differs from an empty list: only the latter means that
  // there are no reviews.
  const reviews = read.data && listOf(read.data.rows)
  // The pressed review comes first, then the first that waits, then the first of all. With 7
  // approved, 8 pending and nothing pressed, 8 is shown. A pressed review that is gone after a
  // reload gives way in the same order.
  const chosen =
    reviews?.find(({ id }) => textOf(id) === pressed) ??
    reviews?.find(({ status }) => status === 'pending') ??
    reviews?.[0]
  const id = textOf(chosen?.id)
  // With `??` a reply that was cleared stays empty; `||` would bring the stored one back into the
  // field.
  const reply = replies[id] ?? textOf(chosen?.reply)

  // Either decision sends the reply as the field shows it, touched or not.
  async function decide(status: 'approved' | 'rejected') {
    // The next one that waits must not take its place while one looks at what became of it.
    press(id)
    // When the request fails, this stops before the message and the reload. The typed reply is
    // still in `replies`, so the decision can be made again.
    if (!(await write({ path: 'review-moderate', method: 'POST', data: { id: chosen?.id, reply, status } }))) return
    notify('Avaliação atualizada.')
    read.reload()
  }

  return (
    <>
      <div className="work listing store-panel">
        <Head
          level={1}
          above="OPINIÕES DA SUA LOJA"
          title="Avaliações dos produtos"
          below="Confira texto e fotos antes de publicar. O selo de compra verificada só aparece quando há pedido pago e concluído do produto."
        >
          <IconButton icon={RefreshCw} label="Atualizar" busy={read.busy} onClick={read.reload} />
        </Head>
        <Notice type="error">{write.error || read.error}</Notice>
        <div className="rows store-reviews">
          {(reviews || !read.error) && (
            <Table
              columns={columns}
              rows={reviews}
              rowKey={review => textOf(review.id)}
              current={id}
              onRest={review => press(textOf(review.id))}
              empty={<EmptyState icon={Star} title="Nenhuma avaliação recebida." text="" />}
            />
          )}
        </div>
      </div>
      <section className="aside" aria-label="Avaliação escolhida">
        {chosen ? (
          <>
            <Head above={authorOf(chosen)} title={ratedProduct(chosen)} />
            <span>
              <Standing of={chosen} />
            </span>
            <p className="store-said">{textOf(chosen.body)}</p>
            <Photos of={chosen} />
            <Field label="Resposta pública da loja">
              <textarea
                className="input"
                rows={4}
                maxLength={1000}
                value={reply}
                onChange={event => setReplies({ ...replies, [id]: event.target.value })}
              />
            </Field>
            <Button disabled={write.busy} onClick={() => decide('rejected')}>
              Não publicar
            </Button>
          </>
        ) : (
          <div className="empty">
            <p className="quiet">A avaliação escolhida aparece aqui, com a resposta da loja.</p>
          </div>
        )}
      </section>
      <NextStep
        ref={corner}
        hint={<Kbd>Ctrl+Enter</Kbd>}
        busy={write.busy}
        disabled={!chosen}
        onClick={() => decide('approved')}
      >
        Publicar avaliação e resposta
      </NextStep>
    </>
  )
}

function Photos({ of: { photos_json } }: { of: Fields }) {
  // The address is also the React key of its picture, so it may occur only once. Repeats are
  // removed after `safeHttpUrl`, when two entries that come out alike count as one, and empty
  // results are dropped.
  const photos = [...new Set(storedList(photos_json).map(safeHttpUrl))].filter(Boolean)
  if (!photos.length) return null
  return (
    <div className="store-photos">
      {photos.map(photo => (
        <img key={photo} src={photo} alt="Foto enviada pelo cliente" loading="lazy" referrerPolicy="no-referrer" />
      ))}
    </div>
  )
}
