/*
 * Keeps the pages of one invoice and runs the jobs on them: choosing photos, reading their text
 * and having it parsed. A job goes through run, which lets one work at a time, names it in busy
 * and turns a failure into error. The order of the pages matters, as they are read and sent just
 * as they stand.
 */
import { useEffect, useRef, useState } from 'react'
import { type InvoicePhotoPage, type InvoicePhotoParseResult, mostPhotoPages } from '../../../common/purchasing/form'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'

/**
 * Spaces and line breaks alone do not count, so such a page is read again.
 */
export const hasText = ({ text }: InvoicePhotoPage): boolean => text.trim() !== ''

/** The photos of one paper invoice on their way into a purchase: in order, read one after the other, and corrected. */
export function usePhotoReader(onRead: (result: InvoicePhotoParseResult) => void) {
  const [pages, setPages] = useState<readonly InvoicePhotoPage[]>([])
  // May point past the end after a removal, so the returned at is clamped: index 2 with two pages
  // left gives 1, and with none left -1.
  const [at, turnTo] = useState(0)
  const [typed, setTyped] = useState(false)
  /** What runs, in words; empty while nothing does. */
  const [busy, setBusy] = useState('')
  const [percent, setPercent] = useState(0)
  const [error, setError] = useState('')
  const running = useRef(false)
  const isOpen = useRef(true)
  useEffect(() => {
    // Set again here because React's Strict Mode runs cleanup and effect once more on mounting in
    // development, which would otherwise leave it false.
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])

  async function run(words: string, work: () => Promise<void>) {
    // The ref changes at once, while busy changes only with the next render; a second call in
    // between would get past a check of busy.
    if (running.current) return
    running.current = true
    setBusy(words)
    setError('')
    try {
      await work()
    } catch (failure) {
      setError(errorMessage(failure))
    } finally {
      running.current = false
      setBusy('')
    }
  }

  const add = () =>
    run('Selecionando fotos', async () => {
      const chosen = await rendererApi.invoke('purchase:photos:choose')
      const there = new Set(pages.map(({ id }) => id))
      const all = [...pages, ...chosen.pages.filter(({ id }) => !there.has(id))]
      setPages(all.slice(0, mostPhotoPages))
      if (all.length > mostPhotoPages) setError('Limite de 30 páginas. As páginas excedentes não foram incluídas.')
    })

  /** Reads what has no text yet; what was typed stays. */
  const read = () =>
    run('Lendo páginas', async () => {
      setPercent(0)
      // Index of the first page whose reading gave no text, or -1. The reading ends on that page,
      // so it can be typed, and on the first page if there is none.
      let blank = -1
      for (const [at, page] of pages.entries()) {
        if (!isOpen.current) return
        setBusy(`Lendo página ${at + 1} de ${pages.length}`)
        if (!hasText(page)) {
          turnTo(at)
          const { id } = page
          const found = await rendererApi
            .invoke('purchase:photos:read', { id })
            .catch(failure => ({ id, text: '', error: errorMessage(failure) }))
          // A failed reading counts as read too and carries its error, so one photo does not stop
          // the others.
          change(id, { ...found, read: true })
          if (blank < 0 && !found.text.trim()) blank = at
        }
        // Pages skipped for having text count as well: three pages give 33, 67 and 100.
        setPercent(Math.round(((at + 1) * 100) / pages.length))
      }
      turnTo(Math.max(0, blank))
    })

  const check = () =>
    run('Organizando a nota', async () => {
      const sent = pages.map(({ id, text }) => ({ id, text }))
      const result = await rendererApi.invoke('purchase:photos:parse', { pages: sent })
      if (isOpen.current) onRead(result)
    })

  // Works on the latest state, not on the pages that read has held since it began; otherwise each
  // result would wipe out the one before.
  const change = (id: string, fields: Partial<InvoicePhotoPage>) =>
    setPages(now => now.map(page => (page.id === id ? { ...page, ...fields } : page)))

  return {
    pages,
    at: Math.min(at, pages.length - 1),
    turnTo,
    typed,
    busy,
    percent,
    error,
    add,
    read,
    check,
    type(id: string, text: string) {
      change(id, { text, error: '', read: true })
      setTyped(true)
    },
    move(from: number, by: 1 | -1) {
      const moved = [...pages]
      // The inner splice takes the page out first: from 0 by 1 turns a, b, c into b, a, c. Callers
      // keep from + by within the list, as a negative index would count from the end.
      moved.splice(from + by, 0, ...moved.splice(from, 1))
      setPages(moved)
    },
    remove: (id: string) => setPages(pages.filter(page => page.id !== id)),
  }
}

export type PhotoReader = ReturnType<typeof usePhotoReader>
