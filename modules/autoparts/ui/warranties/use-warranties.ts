/*
 * Feeds useListed with warranty claims, beginning at page 1 with 20 rows; the query, request and
 * row reader live outside the hook, so they stay the same between renders.
 */
import type { Page } from '../../../../main/frame/paging'
import { rendererApi } from '../../../../ui/shell/client'
import type { ListedWarranty } from '../../main/workshop/warranties/list'
import { useListed } from '../workshop/use-listed'

const first = { query: '', page: 1, pageSize: 20 }

const request = (query: typeof first) =>
  rendererApi.invoke('autoparts:warranties:list', query) as Promise<Page<ListedWarranty>>

const rowsOf = ({ rows }: Page<ListedWarranty>) => rows

/** Parts that came back, and the one that stands beside them. */
export const useWarranties = () => useListed(first, request, rowsOf)
