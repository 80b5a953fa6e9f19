/*
 * Builds the HTML card that shows a quote's vehicle on a proposal. The name and a row of details
 * are joined from what the vehicle has, and each text from it is escaped before it goes in.
 */
import type { QuoteVehicle } from '../../../common/selling/quote-extras'
import { escapeHtml } from '../../../common/text'
import { joined } from '../../../main/quotes/paper/texts'

/**
 * An empty text stays empty, so no blank paragraph is left.
 */
const line = (text: string) => text && `<p>${escapeHtml(text)}</p>`

/** The vehicle as a proposal names it; nothing where it has none. */
export function proposalSection(vehicle: QuoteVehicle | null): string {
  if (!vehicle) return ''
  const { make, model, version, year, engine, notes } = vehicle
  const name = vehicle.description || vehicle.label || joined(' • ', make, model, version, year, engine)
  const details = joined(
    ' • ',
    vehicle.plate && `Placa ${vehicle.plate}`,
    vehicle.mileage && `${Number(vehicle.mileage).toLocaleString('pt-BR')} km`,
    vehicle.vin && `Chassi ${vehicle.vin}`,
    vehicle.fuel,
  )
  // Notes are escaped before their line breaks become tags; the other way round the tags would
  // show as text.
  return `<section class="subject-card"><span>${vehicle.vehicle_type === 'motorcycle' ? 'MOTO' : 'CARRO'}</span>
<div><small>VEÍCULO / APLICAÇÃO DO ORÇAMENTO</small><p><b>${escapeHtml(name)}</b></p>${line(details)}
${notes && `<p class="note">${escapeHtml(notes).replaceAll('\n', '<br>')}</p>`}</div></section>`
}
