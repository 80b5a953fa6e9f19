/*
 * Starts the background work on charges and draws the dock that lists the parked PIX payments.
 * ChargeDock runs three followers for as long as it is mounted and shows the dock while there is
 * something parked. The dock rests at an invisible marker in the page until it is dragged; put
 * places it and keeps it in the window, and useDrag reports where it was dropped. Place and
 * minimized state are stored, so they outlive the dock when the list empties. Pressing a charge
 * opens its card, which is rendered here too.
 */
import '../panel/charge.css'
import { ChevronRight, CircleAlert, LoaderCircle, Maximize2, Minus, QrCode as PixIcon, WifiOff } from 'lucide-react'
import { type PointerEvent, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { kindOf } from '../../../pos/payments/parked-kind'
import { usePos } from '../../../pos/state'
import type { ParkedCharge } from '../../../pos/types'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { useNow } from '../../../shell/use-now'
import { followCurrentCharge } from '../follow'
import { isOnline } from '../offline'
import { QrCode, qrSource } from '../panel/QrCode'
import { showParkedCharge, useCharges } from '../state'
import { longKindOf, parkedChargeFigures } from './figures'
import { followParkedCharges } from './follow'
import { listenForReceipt } from './keys'
import { PendingPixCard } from './PendingPixCard'
import { insideWindow, isStoredMinimized, type Place, storedPlace, storeMinimized, storePlace } from './place'

/** Everything that goes on about charges while the till is open, and the charges of the background. */
export function ChargeDock() {
  // With an empty dependency list these start once per mount, and whatever function they return is
  // run as cleanup on unmount. Mounting ChargeDock twice would start them twice.
  useEffect(followCurrentCharge, [])
  useEffect(followParkedCharges, [])
  useEffect(listenForReceipt, [])
  const parked = usePos(state => state.parkedCharges)
  // The card stays mounted without parked charges, while the dock is removed and reads its stored
  // place again when it returns.
  return (
    <>
      {parked.length > 0 && <PendingPixDock parked={parked} />}
      <PendingPixCard />
    </>
  )
}

const root = () => document.getElementById('root') ?? document.body
const windowSize = () => {
  // The client size leaves out the scrollbars, so the dock does not end up beneath one. The inner
  // size serves when the client size is zero.
  const { clientWidth, clientHeight } = document.documentElement
  return { width: clientWidth || window.innerWidth, height: clientHeight || window.innerHeight }
}

/**
 * How many customers are still paying. It lies at the foot of the catalogue, covering nothing, until somebody drags it
 * elsewhere.
 */
function PendingPixDock({ parked }: { parked: readonly ParkedCharge[] }) {
  const home = useRef<HTMLSpanElement>(null)
  const dock = useRef<HTMLElement>(null)
  // null means that the dock has no place of its own and follows the marker. The function is
  // passed uncalled, so storage is read on the first render only.
  const [place, setPlace] = useState<Place | null>(storedPlace)
  const [minimized, setMinimized] = useState(isStoredMinimized)
  const offline = useCharges(state => state.parkedOffline) || !isOnline()
  // False only for a minimized dock that was never dragged. That one is a single line at the
  // marker, without a list; expanding or dragging makes it float.
  const floating = place !== null || !minimized

  const put = useCallback(() => {
    const element = dock.current
    if (!element) return
    const { width, height } = element.getBoundingClientRect()
    const size = { width: width || 330, height: height || 74 }
    const rest = home.current?.getBoundingClientRect()
    // At rest, the lower right corners of dock and marker meet: a marker ending at 1000 and 700
    // puts a dock of 330 by 74 at 670 and 626.
    const wanted = place ?? { left: (rest?.right ?? 0) - size.width, top: (rest?.bottom ?? 0) - size.height }
    // A resting dock has to stay with its marker even where that leaves the window, so only a
    // floating one is pushed back in.
    const inside = floating ? insideWindow(wanted, size, windowSize()) : wanted
    Object.assign(element.style, { left: `${inside.left}px`, top: `${inside.top}px` })
    // Only a dragged place is corrected and stored. Setting it renews put and runs the effect
    // again; that pass finds the place already inside and stops. Without the comparison this would
    // go round endlessly.
    if (place && (inside.left !== place.left || inside.top !== place.top)) {
      setPlace(inside)
      storePlace(inside)
    }
  }, [place, floating])

  // biome-ignore lint/correctness/useExhaustiveDependencies: with more charges it is higher.
  useLayoutEffect(() => {
    // The first call places the dock before the browser paints, so it is not seen jumping. The one
    // in the next frame catches a layout that settled later.
    put()
    const frame = requestAnimationFrame(put)
    const room = new ResizeObserver(put)
    room.observe(document.body)
    // The parent of the marker can change size while the body does not, and the marker then moves
    // with it.
    if (home.current?.parentElement) room.observe(home.current.parentElement)
    return () => {
      cancelAnimationFrame(frame)
      room.disconnect()
    }
  }, [put, minimized, parked.length])

  // The state makes later calls of put keep the dropped place, and the storage brings it back at
  // the next mount.
  const drag = useDrag(dock, moved => {
    setPlace(moved)
    storePlace(moved)
  })
  const toggle = () => {
    setMinimized(!minimized)
    storeMinimized(!minimized)
  }
  // A minimized dock that floats still offers the first charge; the count in its header covers the
  // others.
  const shown = minimized ? parked.slice(0, 1) : parked
  // The marker stays in the page where this component is rendered, since its position is what put
  // measures, while the dock itself goes through a portal. Reading parked[0] relies on ChargeDock
  // rendering this only for a list that is not empty.
  return (
    <>
      <span ref={home} className="dock dock-home" />
      {createPortal(
        <section
          ref={dock}
          className="pix-dock"
          aria-label="Pagamentos PIX em segundo plano"
          data-floating={floating || undefined}
          data-offline={offline || undefined}
        >
          <header {...drag}>
            <Summary count={parked.length} offline={offline} opens={floating ? '' : parked[0]!.id} />
            <IconButton
              icon={minimized ? Maximize2 : Minus}
              title={minimized ? 'Expandir' : 'Minimizar'}
              label={minimized ? 'Expandir pagamentos PIX' : 'Minimizar pagamentos PIX'}
              onClick={toggle}
            />
          </header>
          {floating && (
            <ul>
              {shown.map(charge => (
                <li key={charge.id}>
                  <PendingPixDockItem charge={charge} mini={minimized} dockOffline={offline} />
                </li>
              ))}
            </ul>
          )}
        </section>,
        root(),
      )}
    </>
  )
}

/** At the foot there is no room for the charge itself: the line opens it. */
function Summary({ count, offline, opens }: { count: number; offline: boolean; opens: string }) {
  const words = (
    <>
      <Icon of={offline ? WifiOff : PixIcon} />
      <span className="two">
        <small>{offline ? 'PIX • CONEXÃO PERDIDA' : 'PIX EM SEGUNDO PLANO'}</small>
        <small>
          {count} {count === 1 ? 'pagamento' : 'pagamentos'} •{' '}
          {offline ? 'consulta ao reconectar' : 'acompanhar recebimentos'}
        </small>
      </span>
    </>
  )
  // With the list on show the charges open themselves, so the line is plain text and serves as a
  // handle for dragging.
  if (!opens) return <span className="summary-line">{words}</span>
  // data-drag tells useDrag that a drag may begin on this button. On other buttons in the header a
  // press is left alone.
  return (
    <button type="button" className="summary-line" data-drag onClick={() => showParkedCharge(opens)}>
      {words}
    </button>
  )
}

/** Moves the dock with the pointer. A press that hardly moved is a press. */
function useDrag(dock: { current: HTMLElement | null }, onMoved: (place: Place) => void) {
  // Kept in a ref so that moving the pointer renders nothing. last stays null until the press has
  // become a drag, and end relies on that to tell the two apart.
  const start = useRef<{ x: number; y: number; rect: DOMRect; last: Place | null; frame: number } | null>(null)

  function onPointerDown(event: PointerEvent<HTMLElement>) {
    const button = (event.target as Element).closest('button')
    if (event.button !== 0 || !dock.current || (button && !button.hasAttribute('data-drag'))) return
    // Later moves are measured from this point and this rectangle, not from the previous move, so
    // rounding or clamping cannot add up.
    start.current = {
      x: event.clientX,
      y: event.clientY,
      rect: dock.current.getBoundingClientRect(),
      last: null,
      frame: 0,
    }
  }
  function onPointerMove(event: PointerEvent<HTMLElement>) {
    const from = start.current
    if (!from) return
    const [x, y] = [event.clientX - from.x, event.clientY - from.y]
    // A shift of 3 and 4 pixels is 5 long and still a press; 4 and 5 make about 6.4 and start the
    // drag. Once started, coming back near the beginning does not undo it.
    if (!from.last && Math.hypot(x, y) < 6) return
    if (!from.last) {
      // Capture keeps the moves coming when the pointer leaves the header. It is taken only now,
      // so a plain press still reaches the button as a click.
      event.currentTarget.setPointerCapture(event.pointerId)
      dock.current?.setAttribute('data-dragging', '')
    }
    from.last = insideWindow({ left: from.rect.left + x, top: from.rect.top + y }, from.rect, windowSize())
    // At most one frame is pending, however many moves arrive, and it draws the latest place at
    // the time it runs. Resetting the number inside lets the next move ask for another.
    from.frame ||= requestAnimationFrame(() => {
      from.frame = 0
      move(from.last)
    })
  }
  function move(place: Place | null) {
    if (place && dock.current) Object.assign(dock.current.style, { left: `${place.left}px`, top: `${place.top}px` })
  }
  function end() {
    const from = start.current
    // Cleared first because releasing the pointer also ends the capture, which calls end a second
    // time; that call finds nothing and returns.
    start.current = null
    if (!from?.last) return
    // The pending frame is dropped and the last place drawn at once, so what is on the screen
    // equals what is reported to onMoved.
    cancelAnimationFrame(from.frame)
    move(from.last)
    dock.current?.removeAttribute('data-dragging')
    onMoved(from.last)
  }
  return { onPointerDown, onPointerMove, onPointerUp: end, onPointerCancel: end, onLostPointerCapture: end }
}

type ItemProps = { charge: ParkedCharge; mini: boolean; dockOffline: boolean }

function PendingPixDockItem({ charge, mini, dockOffline }: ItemProps) {
  const { amount, waiting } = parkedChargeFigures(charge, useNow(10_000))
  const { status, type, id, tabLabel } = charge
  // Other types do not wait for a provider to be polled, so they keep their usual icon and text
  // without a connection.
  const offline = type === 'pix' && dockOffline
  // A lost connection wins over the status, in the same order as the text below.
  const icon = offline ? WifiOff : status === 'processing' ? LoaderCircle : status === 'error' ? CircleAlert : PixIcon
  // The code is drawn only for a charge that is waiting, online and has a source for it. Once the
  // status moves on, an icon takes its place, so it is not scanned again.
  return (
    <button
      type="button"
      className="pix-item"
      data-status={status}
      data-offline={offline || undefined}
      aria-busy={status === 'processing' || undefined}
      onClick={() => showParkedCharge(id)}
    >
      {!offline && status === 'waiting' && qrSource(charge) ? (
        <QrCode charge={charge} alt="QR Code PIX para pagamento" />
      ) : (
        <Icon of={icon} />
      )}
      <span className="two">
        <strong>{tabLabel || 'Venda com PIX'}</strong>
        <small>
          {offline
            ? 'Sem conexão • consulta ao reconectar'
            : mini
              ? `${kindOf(charge)} • toque para abrir`
              : `${longKindOf(charge)} • ${waiting}`}
        </small>
      </span>
      <b>{amount}</b>
      <Icon of={ChevronRight} />
    </button>
  )
}
