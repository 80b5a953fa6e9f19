/*
 * Puts a sold or quoted vehicle into words for the receipt, the sheet for the books, the fiscal
 * note and the proposal. The vehicle comes in already read, so nothing here touches the database.
 * Each builder answers an empty string for null, so a caller can add the result without asking
 * first. Receipt, sheet and proposal are markup and pass typed words through text(); the fiscal
 * note is plain text.
 */
import type { QuoteVehicle } from '../../../../common/selling/quote-extras'
import { div, section, text, titled } from '../../../../main/printing/receipt/elements'
import { classes as c } from '../../../../main/printing/receipt/markup'
import { joined } from '../../../../main/quotes/paper/texts'
import { vehicleTypeLabel } from '../../common/vehicle'
import type { SoldVehicle } from '../records'

const title = 'VEÍCULO / APLICAÇÃO'
const typeOf = ({ vehicle_type }: QuoteVehicle) => vehicleTypeLabel(vehicle_type).toUpperCase()
/**
 * Groups thousands the Brazilian way: 45000 becomes "45.000".
 */
const distance = (km: number) => Number(km).toLocaleString('pt-BR')

/** The vehicle of a sale on its receipt. */
export function receiptSection(vehicle: SoldVehicle | null): string {
  if (!vehicle) return ''
  const { label, plate, vin, mileage, notes } = vehicle
  // Joined raw and escaped once, by text(line) below; escaping the pieces here as well would show
  // entities on the paper.
  const line = joined(
    ' • ',
    typeOf(vehicle),
    label,
    plate && `PLACA ${plate}`,
    vin && `CHASSI ${vin}`,
    mileage && `${distance(mileage)} KM`,
  )
  return section(
    `${c.section} autoparts-receipt`,
    titled(title, 'Autopeças'),
    div(c.customerCard, div(c.customerName, text(line)), notes && div(c.customerDocument, text(notes))),
  )
}

/** The same on the sheet for the books. */
export function sheetSection(vehicle: SoldVehicle | null): string {
  if (!vehicle) return ''
  const { label, plate, vin, mileage } = vehicle
  const known = joined(' • ', plate && `Placa ${plate}`, vin && `Chassi ${vin}`, mileage && `${distance(mileage)} km`)
  return `<section class="box"><h2>${title}</h2>${text(label)}${known && `<small>${text(known)}</small>`}</section>`
}

/** What the sale's fiscal note says of the vehicle. */
export function fiscalText(vehicle: SoldVehicle | null): string {
  if (!vehicle) return ''
  const { label, plate, vin, mileage } = vehicle
  // The mileage stays ungrouped here: "45000 km", where the other papers print "45.000 km".
  const known = joined(' • ', label, plate && `placa ${plate}`, vin && `chassi ${vin}`, mileage && `${mileage} km`)
  // The limit of 500 characters counts the opening words too, so a long label pushes out the end:
  // mileage first, then chassis.
  return `Aplicação da venda: ${known}`.slice(0, 500)
}

/** The vehicle as a proposal names it; nothing where it has none. */
export function proposalSection(vehicle: QuoteVehicle | null): string {
  if (!vehicle) return ''
  const { label, plate, vin, mileage, fuel, notes } = vehicle
  const details = joined(
    ' • ',
    plate && `Placa ${plate}`,
    mileage && `${distance(mileage)} km`,
    vin && `Chassi ${vin}`,
    fuel,
  )
  // Notes are escaped before their line breaks become tags; the other way round the tags
  // themselves would be escaped and printed.
  return `<section class="subject-card"><span>${typeOf(vehicle)}</span>
<div><small>${title} DO ORÇAMENTO</small><p><b>${text(label)}</b></p>${details && `<p>${text(details)}</p>`}
${notes && `<p class="note">${text(notes).replaceAll('\n', '<br>')}</p>`}</div></section>`
}
