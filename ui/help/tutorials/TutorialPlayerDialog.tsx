/*
 * Opens one tutorial in a large dialog, in the way its media allows: an embedded page, a video
 * file, or for articles and links a text with a button that leads outside. The browser button in
 * the footer is there for every kind, so a film that will not play still has a way out.
 */
import { ExternalLink } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { useAction } from '../../shell/request'
import { type TutorialItem, tutorialMedia } from './media'

/** The film in the program itself where that can be, and the way to a browser. */
export function TutorialPlayerDialog({ item, onClose }: { item: TutorialItem; onClose(): void }) {
  const { kind, address, poster } = tutorialMedia(item)
  // Set only by the video element. An embedded page that fails inside its frame does not report it
  // here.
  const [broken, setBroken] = useState(false)
  // One action serves both buttons, so both show as busy and share one error.
  const open = useAction('tutorials:open')
  const openOutside = () => open(item)
  // A failure to open the browser goes before a broken video, being the answer to the latest
  // press. Either one replaces the description in the footer and is announced as an alert.
  const trouble = open.error || (broken && 'O vídeo não pôde ser carregado. Tente abrir no navegador.')
  return (
    <Modal
      extraWide
      className="tutorial-player"
      title={item.title || item.category}
      closeLabel="Fechar vídeo"
      closeOnBackdrop
      onClose={onClose}
      footer={
        <>
          <p className={trouble ? 'loss' : 'quiet'} role={trouble ? 'alert' : undefined}>
            {trouble || item.description}
          </p>
          <Button icon={ExternalLink} busy={open.busy} onClick={openOutside}>
            Abrir no navegador
          </Button>
        </>
      }
    >
      <small className="quiet">{item.category}</small>
      {kind === 'embed' && (
        <iframe
          src={address}
          title={item.title}
          allow="fullscreen; picture-in-picture; encrypted-media"
          allowFullScreen
          referrerPolicy="strict-origin-when-cross-origin"
        />
      )}
      {kind === 'video' && (
        // biome-ignore lint/a11y/useMediaCaption: the maker's films have none.
        <video
          src={address}
          poster={poster || undefined}
          controls
          playsInline
          preload="metadata"
          onError={() => setBroken(true)}
        />
      )}
      {(kind === 'article' || kind === 'link') && (
        <div className="empty">
          <p>{item.description || 'Acompanhe este conteúdo no site.'}</p>
          <Button look="primary" busy={open.busy} onClick={openOutside}>
            Abrir conteúdo
          </Button>
        </div>
      )}
    </Modal>
  )
}
