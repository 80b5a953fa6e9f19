import { Copy, ExternalLink } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { SlugAnswer } from '../../main/storefront/types'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { Button } from '../shell/kit/buttons/Button'
import { Field } from '../shell/kit/fields/Field'
import { notify } from '../shell/kit/notices/notify'
import { useStoreForm } from './form'

/** What the last part of an address may hold, letter by letter while one types. */
const linkText = (typed: string): string =>
  typed
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^a-z0-9-]/g, '-')

const restMs = 500

type Check = Pick<SlugAnswer, 'available' | 'message'>

/** Whether the typed link is free: asked when the typing rests. Undefined while that is not known. */
function useCheck(slug: string, locked: boolean): Check | undefined {
  const [check, setCheck] = useState<Check & { slug: string }>()
  useEffect(() => {
    if (locked || !slug) return
    let left = false
    const timer = setTimeout(async () => {
      const answer = await rendererApi
        .invoke('storefront:slug-check', { slug })
        .catch(failure => ({ available: false, message: errorMessage(failure) }))
      if (!left) setCheck({ available: answer.available, message: answer.message, slug })
    }, restMs)
    return () => {
      left = true
      clearTimeout(timer)
    }
  }, [slug, locked])
  return check?.slug === slug ? check : undefined
}

/** The store's address: chosen once, and from then on to be copied and opened. */
export function StoreLinkField({
  slug,
  onChange = () => {},
  locked = false,
  autoFocus,
}: {
  slug: string
  onChange?(slug: string): void
  locked?: boolean
  autoFocus?: boolean
}) {
  const { publicStoreBaseUrl } = useStoreForm()
  const check = useCheck(slug, locked)
  const url = `${publicStoreBaseUrl}/${encodeURIComponent(slug)}`
  const hint = locked
    ? 'Este é o link fixo da loja, definido na criação.'
    : slug
      ? (check?.message ?? 'Verificando disponibilidade…')
      : 'Escolha uma vez. Verificamos se o endereço está disponível.'

  const attempt = (work: () => Promise<unknown>) => work().catch(failure => notify(errorMessage(failure), 'error'))
  const copy = async () => {
    await rendererApi.invoke('clipboard:write', { text: url })
    notify('Link copiado.')
  }
  return (
    <div className="store-link wide">
      <Field
        full
        label={locked ? 'Endereço da sua loja' : 'Escolha o endereço da loja'}
        hint={<span role="status">{hint}</span>}
        error={check?.available === false && check.message}
      >
        <span className="input">
          <span className="quiet">{publicStoreBaseUrl.replace(/^https?:\/\//, '')}/</span>
          <input
            name="slug"
            placeholder="nome-da-loja"
            autoComplete="off"
            spellCheck={false}
            readOnly={locked}
            // biome-ignore lint/a11y/noAutofocus: it is what the screen asks for.
            autoFocus={autoFocus}
            value={slug}
            onChange={event => onChange(linkText(event.target.value))}
          />
        </span>
      </Field>
      {locked && slug && (
        <>
          <Button icon={Copy} onClick={() => attempt(copy)}>
            Copiar link
          </Button>
          <Button icon={ExternalLink} onClick={() => attempt(() => rendererApi.invoke('external:open', { url }))}>
            Abrir loja
          </Button>
        </>
      )}
    </div>
  )
}
