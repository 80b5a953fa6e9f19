import { type SyntheticEvent, useEffect, useRef, useState } from 'react'

const widths: Record<string, number> = { '58': 58, '80': 80, a4: 210, letter: 216 }
const pixelsPerMm = 96 / 25.4

/**
 * A receipt as it lies on its paper: rolls beside each other differ as they do on the counter. The document is only
 * looked at: its frame runs nothing. Its height must be read, for a strip of paper ends where the receipt does.
 */
export function ReceiptPaper({
  html,
  paper = '80',
  marginMm = 0,
}: {
  html: string
  paper?: string
  marginMm?: number
}) {
  const place = useRef<HTMLDivElement>(null)
  const [room, setRoom] = useState(0)
  const [height, setHeight] = useState(0)
  const mm = widths[paper] ?? 80
  const width = mm * pixelsPerMm
  const scale = room / (Math.max(mm, 80) * pixelsPerMm)

  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => setRoom(entry!.contentRect.width))
    observer.observe(place.current!)
    return () => observer.disconnect()
  }, [])

  const measure = ({ currentTarget: frame }: SyntheticEvent<HTMLIFrameElement>) =>
    setHeight(frame.contentDocument?.documentElement.getBoundingClientRect().height ?? 0)

  return (
    <div ref={place} className="receipt-paper" style={{ height: height * scale }}>
      <iframe
        title="Prévia do comprovante"
        sandbox="allow-same-origin"
        tabIndex={-1}
        // A printer keeps the page's margin free; on the screen nobody does.
        srcDoc={`${html}<style>html { padding: ${marginMm}mm; overflow: hidden }</style>`}
        onLoad={measure}
        style={{ width, height, transform: `scale(${scale})` }}
      />
    </div>
  )
}
