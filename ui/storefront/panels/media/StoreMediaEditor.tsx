/*
 * Edits the list of photos and films that the surrounding record holds in catalogMedia. The list
 * is derived from the record on each render and is never kept in state here, so each change goes
 * through edit and comes back as a new record. Changes of order or number replace the list as a
 * whole, while typed fields and finished uploads change one item found by its id. One upload runs
 * at a time, and while it does, the buttons that send, move, remove or add are disabled, but the
 * fields stay open for typing.
 */
import '../panels.css'
import { ArrowDown, ArrowUp, ChevronDown, Plus, Trash2 } from 'lucide-react'
import { numberOf, textOf } from '../../../../common/fields'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Check } from '../../../shell/kit/choices/Check'
import { Switch } from '../../../shell/kit/choices/Switch'
import { Field } from '../../../shell/kit/fields/Field'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { Head } from '../../../shell/kit/figures/Head'
import { useRecord } from '../../../shell/kit/record/record'
import { isVideoUrl } from '../../../shell/words/orders/storefront'
import { typedText } from '../../../shell/words/typed-text'
import {
  type CarouselMediaItem,
  carouselOf,
  isSwitchedOn,
  mediaId,
  mostMedia,
  movedMedia,
  newMedia,
  typedAddress,
  withMedia,
} from './carousel'
import { MediaPreview } from './MediaPreview'
import { useMediaUpload } from './use-media-upload'

/** The photos and films at the top of the store. */
export function StoreMediaEditor() {
  const { record: config, edit } = useRecord()
  const { busy, upload } = useMediaUpload()
  // Entries that aren't records are dropped here, so the places used below count only what is
  // shown. Anything but an array gives an empty list.
  const list = carouselOf(config)
  // Writes a list worked out from this render, so it would undo an edit made in between. Its
  // callers are buttons that are disabled during an upload; what arrives later must use patch.
  const setList = (catalogMedia: CarouselMediaItem[]) => edit({ catalogMedia })
  // A film may be on its way for minutes, and the list goes on being edited.
  const patch = (id: string, change: Partial<CarouselMediaItem>) =>
    edit(config => ({ ...config, catalogMedia: withMedia(carouselOf(config), id, change) }))

  // The first argument is the name that busy holds while the file is sent: for item a1 and a film
  // it is "video a1", by which the film button of that one item knows to show its progress. A
  // cover goes as a banner as well, and only changeFor decides which field gets the address.
  const send = (id: string, kind: 'banner' | 'video', changeFor: (url: string) => Partial<CarouselMediaItem>) =>
    upload(`${kind} ${id}`, kind, url => {
      // Runs once the file has an address, against the record as it stands then. If the choice
      // gave no address, this isn't called and the item stays as it was.
      patch(id, changeFor(url))
      return 'Mídia enviada. Salve e publique para mostrar na loja.'
    })

  // The main switch is written as 1 or 0, but read through isSwitchedOn, which also takes true and
  // counts a missing value as off. A photo or film sets url and kind together, so that the two
  // agree; a cover sets posterUrl alone.
  return (
    <section className="store-panel-part">
      <Head
        above="HISTÓRIAS DA SUA EMPRESA"
        title="Fotos e vídeos em movimento"
        below="Mostre sua loja, lançamentos e promoções. Vídeos MP4/WebM até 30 MB; fotos até 8 MB."
      />
      <Switch
        checked={isSwitchedOn(config.catalog_video_enabled)}
        onChange={on => edit({ catalog_video_enabled: on ? 1 : 0 })}
      >
        Publicar carrossel de destaques
      </Switch>
      <ol>
        {list.map((item, at) => {
          // An item without an id goes by its index, so the second one is "1". Such a key belongs
          // to the place and not to the item: after a move it names whatever stands there.
          const id = mediaId(item, at)
          // Swaps the item with its neighbour and numbers the whole list anew from 0, because the
          // store sorts by sortOrder and not by place. The arrows are disabled at both ends, and a
          // target outside the list would change nothing.
          const move = (by: number) => setList(movedMedia(list, at, at + by))
          return (
            <li key={id} className="store-slide">
              <MediaPreview url={textOf(item.url)} poster={textOf(item.posterUrl)} />
              <div className="store-panel-part">
                <div className="tools">
                  <b>
                    {String(at + 1).padStart(2, '0')} / {item.kind === 'video' ? 'VÍDEO' : 'FOTO'}
                  </b>
                  <Button
                    look="ghost"
                    disabled={!!busy}
                    onClick={() => send(id, 'banner', url => ({ url, kind: 'image' }))}
                  >
                    Enviar foto
                  </Button>
                  <Button
                    look="ghost"
                    busy={busy === `video ${id}` && 'Enviando…'}
                    disabled={!!busy}
                    onClick={() => send(id, 'video', url => ({ url, kind: 'video' }))}
                  >
                    Enviar vídeo
                  </Button>
                  <Button
                    look="ghost"
                    disabled={!!busy}
                    onClick={() => send(id, 'banner', posterUrl => ({ posterUrl }))}
                  >
                    Capa do vídeo
                  </Button>
                  <IconButton
                    icon={ArrowUp}
                    label="Mover destaque para cima"
                    disabled={!!busy || at === 0}
                    onClick={() => move(-1)}
                  />
                  <IconButton
                    icon={ArrowDown}
                    label="Mover destaque para baixo"
                    disabled={!!busy || at === list.length - 1}
                    onClick={() => move(1)}
                  />
                  <IconButton
                    icon={Trash2}
                    label="Remover do carrossel"
                    disabled={!!busy}
                    onClick={() => setList(list.toSpliced(at, 1))}
                  />
                </div>
                <Slide item={item} onChange={change => patch(id, change)} />
              </div>
            </li>
          )
        })}
      </ol>
      <div className="more">
        <Button
          icon={Plus}
          disabled={!!busy || list.length >= mostMedia}
          onClick={() => setList([...list, newMedia(list.length)])}
        >
          Adicionar foto ou vídeo
        </Button>
        <small className="quiet">
          Até 12 destaques. Reprodução automática respeita a economia de dados, a preferência por menos movimento e as
          permissões do navegador.
        </small>
      </div>
    </section>
  )
}

/**
 * Keeps no state: each field reports only what it changed, and patch lays that over the item, so
 * fields that aren't shown here survive.
 */
function Slide({ item, onChange }: { item: CarouselMediaItem; onChange(change: Partial<CarouselMediaItem>): void }) {
  // A typed address also sets kind, so one that ends in .mp4 turns a photo into a film. The other
  // fields change only themselves. Without a given length, as for the two addresses, the input has
  // no limit.
  const text = (field: string, label: string, most?: number) => (
    <Field label={label}>
      <input
        className="input"
        autoComplete="off"
        maxLength={most}
        value={typedText(item[field])}
        onChange={({ target: { value } }) => onChange(field === 'url' ? typedAddress(value) : { [field]: value })}
      />
    </Field>
  )
  // Missing values are read differently: a duration of 0 shows as 7, an item is visible unless
  // active is exactly false, and it plays by itself only if autoplay is exactly true. The autoplay
  // box depends on the address and not on kind.
  return (
    <>
      <div className="fields">
        {text('title', 'Título', 100)}
        {text('caption', 'Legenda', 240)}
        <Field label="Foto na tela (segundos)">
          <NumberInput
            ariaLabel="Foto na tela (segundos)"
            decimals={0}
            min={3}
            max={20}
            value={numberOf(item.duration) || 7}
            onValueChange={duration => onChange({ duration })}
          />
        </Field>
      </div>
      <div className="tools">
        <Check checked={item.active !== false} onChange={active => onChange({ active })}>
          Visível
        </Check>
        {isVideoUrl(item.url) && (
          <Check checked={item.autoplay === true} onChange={autoplay => onChange({ autoplay })}>
            Reproduzir sem som
          </Check>
        )}
      </div>
      <details>
        <summary>
          Endereços da mídia
          <Icon of={ChevronDown} />
        </summary>
        <div className="fields">
          {text('url', 'Foto ou vídeo (HTTPS)')}
          {text('posterUrl', 'Imagem de capa')}
        </div>
      </details>
      {numberOf(item.productId) > 0 && (
        <p className="remark">
          Vinculado ao produto {numberOf(item.productId)}. Para novas mídias de produto, use a aba Catálogo no cadastro
          do produto.
        </p>
      )}
    </>
  )
}
