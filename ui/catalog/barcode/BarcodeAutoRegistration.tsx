/*
 * Lets a product be looked up by barcode and its name and photo be picked from what was found. The
 * product and the lookup live in the editor's shared state; typing, Enter, the button and the
 * choices all go through the lookup's functions, and its state decides whether a hint, a wait
 * message, an error or an answer is shown. An answer with a product opens the part with titles and
 * photos, from which a correction can be suggested. What the suggestion dialog hands back is taken
 * over through the same choose function as a click.
 */
import { Search } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { textOf } from '../../../common/fields'
import type { BarcodeLookup } from '../../../main/catalog/lookup/lookup'
import { Button } from '../../shell/kit/buttons/Button'
import { leadOnFrom, nextField } from '../../shell/kit/fields/next-field'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { useEditor } from '../editor/editor'
import { productIdOf } from '../editor/product'
import { ProductPhoto } from '../products/ProductPhoto'
import { CentralSuggestDialog } from './CentralSuggestDialog'

/**
 * Words for the status of a source in the answer; a status that is not listed here is shown as it
 * came.
 */
const states: Record<string, string> = {
  found: 'encontrado',
  missing: 'sem cadastro',
  unavailable: 'indisponível',
  not_configured: 'aguardando chave',
  quota: 'cota esgotada',
}

/** A new product begins with its barcode: the shared base fills in what it knows. */
export function BarcodeAutoRegistration() {
  const { product, openOther, lookup } = useEditor()
  const { state, choose, look, typed } = lookup
  // The dialog needs more than this flag: it is drawn only while the lookup holds an answer with a
  // product.
  const [suggesting, setSuggesting] = useState(false)
  // The message that the suggestion dialog handed over last, shown below the sources.
  const [outcome, setOutcome] = useState('')
  // A product with an id above 0 is already saved. Its input then gets no name and no autofocus,
  // and the texts speak of searching instead of registering.
  const stored = productIdOf(product) > 0
  // Undefined in the idle, loading and error states, so the blocks below that need an answer
  // vanish together during a new search.
  const answer = state.kind === 'answer' ? state.answer : undefined
  // The code as it stands in the product now, which may differ from the code in state.code that
  // the answer belongs to. The dialog's isCurrent compares the two.
  const code = textOf(product.barcode)
  return (
    <section className="barcode" aria-label="Cadastro automático por código de barras">
      <Head
        title={stored ? 'Buscar nome e foto pelo código de barras' : 'Cadastre pelo código de barras'}
        below="Base própria Quorvo • nome, foto, categoria e referência fiscal"
      />
      <span className="input">
        <input
          name={stored ? undefined : 'barcode'}
          data-codes
          inputMode="numeric"
          autoComplete="off"
          // biome-ignore lint/a11y/noAutofocus: whoever registers a product has it in the hand.
          autoFocus={!stored}
          aria-label="Código de barras para cadastro automático"
          placeholder="Bipe aqui ou digite o código de barras"
          value={String(product.barcode ?? '')}
          onFocus={event => event.target.select()}
          onChange={event => typed(event.target.value)}
          onBlur={() => lookup.takeName()}
          onKeyDown={event => {
            // Other keys keep their normal effect. Many barcode scanners end a code with Enter, so
            // a scan can start the search without a click.
            if (event.key !== 'Enter') return
            // Inside a form, Enter would otherwise submit it before the lookup has run.
            event.preventDefault()
            // The name stands in its own field then, and the next key belongs to what follows it.
            if (lookup.takeName()) return leadOnFrom(nextField(event.currentTarget) ?? event.currentTarget)
            // Reached when takeName took nothing. With the text selected, the next scan replaces
            // this code instead of being added to its end.
            event.currentTarget.select()
            look()
          }}
        />
        <Button
          look="ghost"
          // Enter does the same. Tab goes on to the name: on a button, what is typed there is lost.
          tabIndex={-1}
          icon={Search}
          disabled={!code || state.kind === 'loading'}
          onClick={() => look(true)}
        >
          Buscar
        </Button>
      </span>
      {state.kind === 'idle' && (
        <small className="quiet">
          {stored
            ? 'Clique em Buscar e escolha o título e a foto. As alterações só serão gravadas em Salvar produto.'
            : 'Ao bipar, buscamos nome, marca, categoria e foto quando disponíveis. Trocar o código atualiza os dados da consulta anterior. Confira, informe preço e estoque e salve.'}
        </small>
      )}
      {state.kind === 'loading' && (
        <small role="status">Buscando produto… Você pode continuar preenchendo os demais campos.</small>
      )}
      {state.kind === 'error' && (
        <Notice type="error">
          {state.message}{' '}
          <Button look="ghost" onClick={() => look(true)}>
            Tentar novamente
          </Button>
        </Notice>
      )}
      {answer?.existing && (
        <Notice type="warning">
          Este código já pertence a {answer.existing.name}.{' '}
          <Button look="ghost" onClick={() => openOther(answer.existing!.id)}>
            Abrir produto existente
          </Button>
        </Notice>
      )}
      {answer && !answer.existing && !answer.found && <Notice type="info">{answer.message}</Notice>}
      {answer?.product && (
        <Found
          answer={answer}
          name={textOf(product.name)}
          photo={textOf(product.image_path)}
          code={code}
          onChoose={choose}
          onSuggest={() => {
            // Clears the message of an earlier suggestion, so that it does not stand there while a
            // new one is being written.
            setOutcome('')
            setSuggesting(true)
          }}
        />
      )}
      {answer && answer.sources.length > 0 && (
        <small className="quiet">
          {answer.sources.map(({ name, status }) => `${name}: ${states[status] ?? status}`).join(' • ')}
        </small>
      )}
      {outcome && <small role="status">{outcome}</small>}
      {suggesting && answer?.product && state.kind === 'answer' && (
        <CentralSuggestDialog
          code={state.code}
          name={textOf(product.name) || answer.product.name}
          isCurrent={() => state.code === code}
          onClose={() => setSuggesting(false)}
          onSent={(message, taken) => {
            // The message is shown in any case; name and photo are passed on only when they came
            // back filled, so an empty value does not wipe what the product has.
            setOutcome(message)
            if (taken?.name) choose('name', taken.name)
            if (taken?.image_path) choose('image_path', taken.image_path)
          }}
        />
      )}
    </section>
  )
}

/**
 * Shows one answer and reports clicks. It keeps no choice of its own: a title or photo is marked
 * as pressed when it equals the product's current value, so a name typed by hand that matches a
 * title marks it too.
 */
function Found({
  answer,
  name,
  photo,
  code,
  onChoose,
  onSuggest,
}: {
  answer: BarcodeLookup
  /**
   * The product's current name, not the name that was found.
   */
  name: string
  /**
   * The product's current photo path; empty when it has none.
   */
  photo: string
  code: string
  /**
   * An empty image_path is a valid choice and means going on without a photo.
   */
  onChoose(field: 'name' | 'image_path', value: string): void
  onSuggest(): void
}) {
  const { titles, photos, warning } = answer
  // The assertion holds because the caller draws this part only when the answer has a product.
  const found = answer.product!
  // Brand and quantity are both optional; a missing one leaves no stray space.
  const about = [found.brand, found.quantity].filter(Boolean).join(' ')
  return (
    <>
      <p className="two">
        <b>Encontrado: {found.name}</b>
        <small className="quiet">
          GTIN: {code} · {about}
          {found.category && ` · Categoria: ${found.category}`}
          {found.ncm && ` · NCM sugerido: ${found.ncm}`}
        </small>
      </p>
      {titles.length > 0 && (
        <Pages
          title="Escolha o título do produto"
          before="Anteriores"
          after="Próximos títulos"
          items={titles}
          draw={(title, at) => (
            <Button
              key={title.name}
              aria-pressed={name === title.name}
              small={title.source}
              onClick={() => onChoose('name', title.name)}
            >
              {at + 1}. {title.name}
            </Button>
          )}
        />
      )}
      {photos.length > 0 && (
        <Pages
          title={photos.length > 1 ? 'Escolha a foto que prefere' : 'Foto disponível'}
          before="Anteriores"
          after="Próximas fotos"
          items={photos}
          draw={({ id, image_path, source }, at) => (
            <Button
              key={id}
              aria-label={`Usar foto de ${source}`}
              aria-pressed={photo === image_path}
              onClick={() => onChoose('image_path', image_path)}
            >
              <ProductPhoto product={{ image_path }} />
              <span className="two">
                {at + 1}. {source}
                <small>{photo === image_path ? 'Selecionada' : 'Usar esta foto'}</small>
              </span>
            </Button>
          )}
        />
      )}
      <p className="more">
        {photos.length > 0 && (
          <Button look="ghost" onClick={() => onChoose('image_path', '')}>
            Continuar sem foto
          </Button>
        )}
        {!photos.length && !found.image_path && (
          <small className="quiet">Nenhuma foto disponível. Você pode adicionar uma foto do produto.</small>
        )}
        <Button look="ghost" onClick={onSuggest}>
          Sugerir correção à base
        </Button>
      </p>
      <Notice type="warning">{warning}</Notice>
      <small className="quiet">
        Preço e estoque ficam por sua conta. Fontes e licenças registradas nas observações: {found.source}.
      </small>
    </>
  )
}

/** Three at a time. */
function Pages<Item>({
  title,
  before,
  after,
  items,
  draw,
}: {
  title: string
  before: string
  after: string
  items: readonly Item[]
  /**
   * The second argument is the position in the whole list, not on the page, so the numbering runs
   * on from page to page.
   */
  draw(item: Item, at: number): ReactNode
}) {
  // Counted from 0, while the text below shows it plus one.
  const [page, setPage] = useState(0)
  // Seven items make 3 pages, the last with one item. On page index 1 the slice is 3 to 6, and its
  // second item gets position 4 and is drawn as number 5. With up to three items the paging
  // buttons are left out.
  const pages = Math.ceil(items.length / 3)
  return (
    <fieldset aria-label={title}>
      <small className="quiet">{title}</small>
      <div className="tabs">{items.slice(page * 3, page * 3 + 3).map((item, at) => draw(item, page * 3 + at))}</div>
      {pages > 1 && (
        <p className="more">
          <Button look="ghost" disabled={page === 0} onClick={() => setPage(page - 1)}>
            {before}
          </Button>
          {page + 1} / {pages}
          <Button look="ghost" disabled={page + 1 === pages} onClick={() => setPage(page + 1)}>
            {after}
          </Button>
        </p>
      )}
    </fieldset>
  )
}
