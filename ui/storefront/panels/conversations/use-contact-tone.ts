import { useEffect, useRef, useState } from 'react'

/** A soft tone for a new contact. A browser lets a page sound only after a press: that of the switch. */
export function useContactTone() {
  const [on, setOn] = useState(false)
  const audio = useRef<AudioContext>(undefined)
  useEffect(() => () => void audio.current?.close().catch(() => {}), [])

  function toggle() {
    // A computer without a sound card has the notice.
    try {
      audio.current ??= new AudioContext()
      audio.current.resume().catch(() => {})
    } catch {}
    setOn(!on)
  }

  function play() {
    const { current: context } = audio
    if (!on || !context) return
    const tone = context.createOscillator()
    const volume = context.createGain()
    tone.frequency.value = 740
    volume.gain.value = 0.06
    tone.connect(volume).connect(context.destination)
    tone.start()
    tone.stop(context.currentTime + 0.22)
  }
  return { on, toggle, play }
}
