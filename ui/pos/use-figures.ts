import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { checkoutFigures, type FiguresInput } from './figures'
import { usePos } from './state'

/** The figures of the sale on the screen. Worked out again only when something that they count changed. */
export function useFigures() {
  const counted = usePos(
    useShallow(
      (state): FiguresInput => ({
        businessProfile: state.businessProfile,
        draft: state.draft,
        paymentMethods: state.paymentMethods,
        paymentRows: state.paymentRows,
        returnableDepositMode: state.returnableDepositMode,
        selectedRow: state.selectedRow,
        source: state.source,
        splitMode: state.splitMode,
        tablePartialSummary: state.tablePartialSummary,
      }),
    ),
  )
  return useMemo(() => checkoutFigures(counted), [counted])
}
