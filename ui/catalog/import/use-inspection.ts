import { useEffect, useRef, useState } from 'react'
import type { ProductImportInspection } from '../../../main/catalog/import/inspect'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import type { Mapping } from './selection'

const pauseMs = 250
const typingMs = 500

/** What the sheet means, checked anew after every change of that. Only the latest check counts. */
export function useInspection(first: ProductImportInspection, groupVariants: boolean, onNewSource: () => void) {
  const [inspection, setInspection] = useState(first)
  const [mapping, setMapping] = useState<Mapping>(first.mapping)
  const [checking, setChecking] = useState(false)
  const [error, setError] = useState('')
  const [reading, setReading] = useState(false)
  const latest = useRef(0)
  const titleRow = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(titleRow.current), [])
  /** Leaving the field tells its row once more, perhaps while that is being read. */
  const askedRow = useRef(first.headerRow)
  const { filePath, sheetName, headerRow } = inspection

  useEffect(() => {
    const mine = ++latest.current
    const isLatest = () => mine === latest.current
    const timer = setTimeout(async () => {
      setChecking(true)
      setError('')
      try {
        const answer = await rendererApi.invoke('products:import-inspect', {
          filePath,
          sheetName,
          headerRow,
          mapping,
          options: { groupVariants },
        })
        if (isLatest()) setInspection(answer)
      } catch (failure) {
        if (isLatest()) setError(errorMessage(failure))
      }
      if (isLatest()) setChecking(false)
    }, pauseMs)
    return () => {
      latest.current++
      clearTimeout(timer)
      setChecking(false)
    }
  }, [filePath, sheetName, headerRow, mapping, groupVariants])

  /** Another sheet or title row: what the columns mean is found out anew. */
  async function read(change: { sheetName?: string; headerRow?: number }) {
    clearTimeout(titleRow.current)
    askedRow.current = change.headerRow ?? headerRow
    setReading(true)
    try {
      // Another sheet has its titles in a row of its own.
      const answer = await rendererApi.invoke('products:import-inspect', { filePath, sheetName, ...change })
      setInspection(answer)
      setMapping(answer.mapping)
      askedRow.current = answer.headerRow
      onNewSource()
    } catch (failure) {
      askedRow.current = headerRow
      notify(errorMessage(failure), 'error')
    }
    setReading(false)
  }

  return {
    inspection,
    mapping,
    map: (field: string, column: string) => setMapping({ ...mapping, [field]: column === '' ? '' : Number(column) }),
    /** Read by itself once nobody types any more: a click that leaves the field is for what was clicked. */
    typeHeaderRow(row: number) {
      clearTimeout(titleRow.current)
      if (row !== askedRow.current) titleRow.current = setTimeout(() => read({ headerRow: row }), typingMs)
    },
    read,
    checking,
    error,
    reading,
  }
}

export type Inspection = ReturnType<typeof useInspection>
