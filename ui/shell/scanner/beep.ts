let audio: AudioContext | undefined

/** A high tone for a product that is in, a low one for a code that nobody knows: the eyes stay on the goods. */
export function scanBeep(success: boolean): void {
  try {
    audio ??= new AudioContext()
    if (audio.state === 'suspended') audio.resume().catch(() => {})
    const tone = audio.createOscillator()
    const volume = audio.createGain()
    const start = audio.currentTime
    const fades = success ? 0.09 : 0.18
    tone.type = 'sine'
    tone.frequency.value = success ? 880 : 330
    volume.gain.setValueAtTime(0.0001, start)
    volume.gain.exponentialRampToValueAtTime(0.055, start + 0.01)
    volume.gain.exponentialRampToValueAtTime(0.0001, start + fades)
    tone.connect(volume).connect(audio.destination)
    tone.start(start)
    tone.stop(start + fades + 0.01)
  } catch {}
}
