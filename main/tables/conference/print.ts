/*
 * Sends a finished bill to the configured receipt printer and turns a failed delivery into an
 * error. The paper settings give the style and the width, the bill becomes a page in that style,
 * and the thermal layout is applied before it is printed.
 */
import { textOf } from '../../../common/fields'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { isDelivered } from '../../printing/delivered'
import { applyThermalPrintLayout } from '../../printing/layout/inject'
import { printConfiguredThermalDocument } from '../../printing/pipeline/print'
import { paperSettings } from '../../printing/settings'
import type { PrintResult } from '../../printing/types'
import { type Conference, conferenceHtml, conferencePrintLayoutR92 } from './page'

/**
 * The count is of lines on the bill, not of pieces: two pizzas on one line count once.
 */
export type Printed = { ok: true; result: PrintResult; itemCount: number }

/** On the receipt printer. Nothing is stored, whatever becomes of the paper. */
export async function printConference(conference: Conference): Promise<Printed> {
  const settings = paperSettings()
  const { paperWidth, style } = conferencePrintLayoutR92(settings)
  const result = await printConfiguredThermalDocument(applyThermalPrintLayout(conferenceHtml(conference, style)), {
    silent: settings.silentPrint,
    copies: Number(getSetting('printer_copies')),
    paperWidthMm: paperWidth,
    conferencePrint: true,
  })
  // A failed print can come back as a result and not as an exception, so it has to be checked
  // here. The printer's own message goes first; the general text stands in when there is none.
  if (!isDelivered(result))
    throw new Error(
      textOf(result.error) ||
        'A impressora não confirmou a conferência. Confira a conexão e tente novamente; a venda e a comanda não foram alteradas.',
    )
  return { ok: true, result, itemCount: conference.items.length }
}

/**
 * The name wins over the login name, and a general word fills in when nobody is logged in, so the
 * bill's operator line is not blank.
 */
export const operatorAtTill = (): string => state.currentOperator?.name || state.currentOperator?.username || 'Operador'
