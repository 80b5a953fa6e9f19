/*
 * Adds uploaded media to the end of the product's gallery and takes single entries out of it. Both
 * go through `edit` into the record on the screen, where gallery.ts keeps the list as JSON text;
 * saving the product is a separate step. While one upload runs, the buttons for sending and
 * removing are disabled.
 */
import { useRef } from 'react'
import { Button } from '../../../shell/kit/buttons/Button'
import { Head } from '../../../shell/kit/figures/Head'
import { useRecord } from '../../../shell/kit/record/record'
import { MediaPreview } from '../media/MediaPreview'
import { useMediaUpload } from '../media/use-media-upload'
import { addressOf, galleryOf, mostPictures, withGallery } from './gallery'

/** Photos and films of the product on its page in the store. */
export function ProductGalleryEditor() {
  const { record, edit } = useRecord()
  // A film may be on its way for minutes, and the product goes on being edited.
  const latest = useRef(record)
  // Set at every render, because the upload's callback keeps the `record` of the render it was
  // started in.
  latest.current = record
  const { busy, upload } = useMediaUpload()
  const gallery = galleryOf(record)
  // Closes only the two upload buttons, so that a full gallery can still be made shorter.
  const full = gallery.length >= mostPictures

  const send = (kind: 'gallery' | 'video') =>
    upload(kind, kind, url => {
      // Counted again when the file has arrived, for the button knew only the count at the start.
      // With 11 entries the new one becomes the twelfth; with 12 this throws before anything is
      // edited.
      if (galleryOf(latest.current).length >= mostPictures) throw new Error('O produto já possui 12 mídias.')
      // Builds on the product that `edit` hands in, so fields changed during the upload are not
      // overwritten with older ones.
      edit(product => withGallery(product, [...galleryOf(product), url]))
      return 'Mídia preparada. Salve o produto para publicar na próxima sincronização.'
    })
  return (
    <section>
      <Head
        title="Galeria do produto"
        below="Fotos e vídeos próprios na página do produto, junto das variações e da descrição."
      >
        <span className="tools">
          <Button busy={busy === 'gallery'} disabled={!!busy || full} onClick={() => send('gallery')}>
            Enviar foto
          </Button>
          <Button busy={busy === 'video' && 'Enviando…'} disabled={!!busy || full} onClick={() => send('video')}>
            Enviar vídeo
          </Button>
        </span>
      </Head>
      {gallery.length > 0 && (
        <ul className="store-gallery">
          {gallery.map((entry, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same picture may stand there twice.
            <li key={at}>
              <MediaPreview url={addressOf(entry)} />
              <Button
                look="ghost"
                disabled={!!busy}
                onClick={() => edit(product => withGallery(product, galleryOf(product).toSpliced(at, 1)))}
              >
                Remover
              </Button>
            </li>
          ))}
        </ul>
      )}
    </section>
  )
}
