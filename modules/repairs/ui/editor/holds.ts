import { type Fields, textOf } from '../../../../common/fields'
import { itemsIn } from '../../../../ui/service-orders/form-item'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { promisedText } from '../../common/promised'
import { deviceText, statusText } from '../words'
import { checklistIn, type PartId } from './form'

/** A line: the first words of a long text. */
const joined = (...texts: unknown[]) =>
  texts
    .map(text => text && textOf(text).slice(0, 200))
    .filter(Boolean)
    .join(' • ')

/** What stands in the line of a part that is closed. */
export const holdsOf: Record<PartId, (form: Fields) => string> = {
  device: ({ customerName, deviceType, brand, model, imeiSerial }) =>
    joined(
      customerName,
      deviceText({ device_type: textOf(deviceType), brand: textOf(brand), model: textOf(model) }),
      imeiSerial,
    ),
  defect(form) {
    const found = checklistIn(form).filter(({ checked }) => checked).length
    return joined(form.reportedDefect, found > 0 && `${found} no checklist`)
  },
  work: ({ status, technicianName, estimatedDeliveryAt }) =>
    joined(statusText(textOf(status)), technicianName, promisedText(textOf(estimatedDeliveryAt))),
  items(form) {
    const count = itemsIn(form).length
    return joined(
      count ? `${count} item(ns)` : 'Nenhum item lançado',
      form.discount && `Desconto ${moneyText(Number(form.discount))}`,
    )
  },
  notes: ({ notes }) => joined(notes),
}
