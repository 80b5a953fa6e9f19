/*
 * Edits how the store looks through the shared store form: values are read from `config`, and
 * changes go back with `set` as unsaved form values. An uploaded picture takes the same path,
 * since its address lands in the field that can also be typed by hand. The link check stands apart
 * from the form: it keeps its own state in `useLinkCheck` and uses nothing but the slug. Uploads
 * and the link check share one lock, so neither can be started by its button while the other runs.
 */
import { useState } from 'react'
import { textOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { RecordField } from '../../shell/kit/record/fields'
import { typedText } from '../../shell/words/typed-text'
import { kindNameOf, useStoreForm } from '../form'
import { useMediaUpload } from '../panels/media/use-media-upload'
import { Colours } from './Colours'
import { Templates } from './Templates'

/**
 * Keyed by what `kindNameOf` returns. The editor takes `offers` out for the tags and spreads the
 * rest into `Head`, so the other keys have to be names of its props.
 */
const cards = {
  online: {
    above: 'LOJA ONLINE',
    title: 'Sua marca, em cada detalhe',
    below:
      'Um modelo de loja para roupas, acessórios, peças e qualquer segmento. Personalize as coleções e conecte seus próprios fretes.',
    offers: ['Coleções e variações', 'Frenet e Melhor Envio', 'Domínio próprio'],
  },
  delivery: {
    above: 'DELIVERY',
    title: 'Escolha a experiência de entrega',
    below:
      'Mercado e Adega têm layouts próprios para compra rápida. Receba os pedidos do site e dos marketplaces na mesma operação.',
    offers: ['Site', 'iFood', '99Food', 'Motoboys da loja'],
  },
  catalog: {
    above: 'CATÁLOGO COM WHATSAPP',
    title: 'Uma vitrine com a sua identidade',
    below: 'Escolha a composição visual. O pedido continua sendo fechado diretamente pelo WhatsApp da sua empresa.',
    offers: ['Vitrine', 'Pedido no WhatsApp'],
  },
}

/**
 * `field` is the key in the form and also the name under which an upload runs; that is how the
 * button of the picture being sent is told from the other one.
 */
const pictures = [
  { field: 'logo_url', label: 'Logo', choose: 'Escolher logo', kind: 'logo' },
  { field: 'cover_url', label: 'Imagem de capa', choose: 'Escolher capa', kind: 'banner' },
] as const

/** Template, pictures, colours and link of the store. */
export function LookEditor() {
  const { config, set, kind, publicStoreBaseUrl } = useStoreForm()
  const slug = textOf(config.slug)
  const { busy: sending, upload } = useMediaUpload()
  const link = useLinkCheck(slug)
  // Locks both upload buttons and the link button, while the busy wording appears just on the one
  // that was pressed.
  const busy = !!sending || link.busy
  const { offers, ...card } = cards[kindNameOf(kind)]
  return (
    <div className="store-look">
      <section>
        <Head {...card} />
        <p className="tags">
          {offers.map(offer => (
            <Tag key={offer}>{offer}</Tag>
          ))}
        </p>
      </section>
      <Templates />
      <section>
        {pictures.map(({ field, label, choose, kind }) => (
          <div key={field} className="store-picture">
            <RecordField name={field} label={label}>
              <input
                className="input"
                name={field}
                placeholder="https://…"
                autoComplete="off"
                spellCheck={false}
                value={typedText(config[field])}
                onChange={event => set(field, event.target.value)}
              />
            </RecordField>
            <Button
              busy={sending === field && 'Enviando…'}
              disabled={busy}
              onClick={() =>
                upload(field, kind, url => {
                  // Replaces whatever address stood in the field. Customers see it after the
                  // catalogue is saved, which is what the returned text tells the person.
                  set(field, url)
                  return 'Imagem preparada. Salve o catálogo para publicar.'
                })
              }
            >
              {choose}
            </Button>
            <Button look="ghost" disabled={!config[field]} onClick={() => set(field, '')}>
              Remover
            </Button>
          </div>
        ))}
      </section>
      <Colours />
      <section className="store-link-line">
        <span className="two">
          <b>
            {publicStoreBaseUrl.replace(/^https?:\/\//, '')}/{slug || 'sua-loja'}
          </b>
          <small role="status">{link.message}</small>
        </span>
        <Button busy={link.busy} disabled={busy || !slug} onClick={link.check}>
          Conferir link
        </Button>
      </section>
    </div>
  )
}

/** What was said of another link is not shown for this one. */
function useLinkCheck(slug: string) {
  const [busy, setBusy] = useState(false)
  // The answer is stored with the slug it was asked for. With an answer for "loja-a", typing
  // "loja-b" hides the message, and typing "loja-a" again brings it back without another call.
  const [answer, setAnswer] = useState({ slug: '', message: '' })
  async function check() {
    setBusy(true)
    // A failure is turned into the shape of an answer, so it is shown in the same place and the
    // lines that end the busy state are still reached.
    const { message } = await rendererApi
      .invoke('storefront:slug-check', { slug })
      .catch(failure => ({ message: errorMessage(failure) }))
    // This is the slug of the render in which the button was pressed, so an edit made during the
    // wait cannot put the answer under another link.
    setAnswer({ slug, message })
    setBusy(false)
  }
  return { busy, check, message: answer.slug === slug ? answer.message : '' }
}
