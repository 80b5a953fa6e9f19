import { useEffect, useState } from 'react'
import type { Fields } from '../../../../../common/fields'
import { rendererApi } from '../../../../../ui/shell/client'
import { errorMessage } from '../../../../../ui/shell/error-message'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import { plateLength } from '../../../common/plate'
import { type FoundVehicle, foundVehicles, type VehicleAnswers } from './found-vehicles'

const pauseMs = 120

/** "uno 2012" is a model and its year. Without the blank, or with a dash, it is a plate of the older kind. */
const modelAndYear = /^(.*\S)\s+((?:19|20)\d\d)$/

const bare = (text: string) => (modelAndYear.test(text.trim()) ? '' : text.toUpperCase().replace(/[^A-Z0-9]/g, ''))

/** Letters and figures where a Brazilian plate has them: "POP 110i" has as many, yet is none. */
export const typedPlate = (text: string): string => /^[A-Z]{3}\d[A-Z0-9]\d{2}$/.exec(bare(text))?.[0] ?? ''

/** The year is no part of a name, and that year comes before all of them. */
async function fromCatalog(text: string): Promise<readonly Fields[]> {
  const [, name, year] = modelAndYear.exec(text) ?? []
  const request = { query: name ?? text, year: year ?? 0, page: 1, pageSize: 80 }
  const rows = rowsOf(await rendererApi.invoke('autoparts:vehicles:list', request))
  return year ? rows.toSorted((one, other) => Number(!one.year_start) - Number(!other.year_start)) : rows
}

type Search = {
  found: FoundVehicle[]
  /** The text that was answered. */
  text: string | null
  /** A plate is still being asked for outside the shop. */
  asksPlate: boolean
}

/**
 * Cars for what is typed. The shop's own answers show at once, whatever the network does; only those to the latest text
 * are shown.
 */
export function useVehicleSearch(text: string, customerId: number): Search {
  const [search, setSearch] = useState<Search>({ found: [], text: null, asksPlate: false })
  useEffect(() => {
    let latest = true
    const query = text.trim()
    const withPlate = bare(query).length === plateLength
    const answers: VehicleAnswers = { saved: [], plate: null, catalog: [] }
    let asksPlate = withPlate
    let here = false
    const tell = (answer: Partial<VehicleAnswers>) => {
      if (!latest) return
      Object.assign(answers, answer)
      const found = foundVehicles(answers)
      // A car that somebody owns is worth showing before the rest is known; nothing isn't.
      if (here || found.length) setSearch({ found, text, asksPlate })
    }
    const timer = setTimeout(() => {
      if (withPlate)
        rendererApi
          .invoke('autoparts:plate:lookup', { plate: query })
          .catch(() => null)
          .then(plate => {
            asksPlate = false
            tell({ plate })
          })
      Promise.all([
        fromCatalog(query),
        customerId
          ? rendererApi
              .invoke('autoparts:customer-vehicles:list', { customerId, query, page: 1, pageSize: 100 })
              .then(rowsOf)
          : [],
      ]).then(
        ([catalog, saved]) => {
          here = true
          tell({ catalog, saved })
        },
        failure => latest && notify(errorMessage(failure), 'error'),
      )
    }, pauseMs)
    return () => {
      latest = false
      clearTimeout(timer)
    }
  }, [text, customerId])
  return search
}

const rowsOf = (answer: readonly Fields[] | { rows: readonly Fields[] }): readonly Fields[] =>
  'rows' in answer ? answer.rows : answer
