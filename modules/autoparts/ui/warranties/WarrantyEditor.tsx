/*
 * Edits a warranty claim in two parts, first the product, customer and defect, then the inspection
 * and solution. warrantyForm turns the listed claim into form fields, RecordEditor holds them, and
 * the fields and the summary read and change that one record through useRecord. On saving, the
 * form goes to the main process and the claim that comes back is passed to onSaved. A new claim
 * opens on the first part, an existing one on the inspection.
 */
import { type Fields, idOf, isSet, textOf } from '../../../../common/fields'
import { people } from '../../../../ui/cash/form/people-lookup'
import { goodsLookup } from '../../../../ui/catalog/goods-lookup'
import { rendererApi } from '../../../../ui/shell/client'
import { type Lookup, type LookupRecord, RecordLookupField } from '../../../../ui/shell/kit/fields/RecordLookupField'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import {
  NumberField,
  RecordField,
  SelectField,
  SwitchField,
  TextAreaField,
  TextField,
} from '../../../../ui/shell/kit/record/fields'
import { useRecord } from '../../../../ui/shell/kit/record/record'
import { formatDate } from '../../../../ui/shell/words/dates'
import { formatQuantity3 } from '../../../../ui/shell/words/formats'
import { WARRANTY_STATUSES, warrantyStatusText } from '../../common/workshop'
import type { ListedWarranty } from '../../main/workshop/warranties/list'
import { CustomerField, linkedRecord, VehicleField, vehicleName } from '../workshop/record/lookups'
import { RecordEditor, type RecordPart } from '../workshop/record/RecordEditor'

type PartId = 'claim' | 'inspection'

const statusChoices = Object.entries(WARRANTY_STATUSES)

/**
 * Each linked record is kept twice: the object, such as product, gives the name to show, and the
 * id beside it is what the field names and the missing check refer to. Without a warranty this
 * gives a new claim: quantity 1, status opened, both switches at 0. The ?? operator replaces only
 * null and undefined, so a stored 0 stays 0.
 */
const warrantyForm = (warranty: ListedWarranty | undefined): Fields => ({
  product: linkedRecord(warranty?.product_id, warranty?.product_name),
  productId: warranty?.product_id ?? '',
  customer: linkedRecord(warranty?.customer_id, warranty?.customer_name),
  customerId: warranty?.customer_id ?? '',
  vehicle: linkedRecord(warranty?.customer_vehicle_id, warranty && vehicleName(warranty)),
  customerVehicleId: warranty?.customer_vehicle_id ?? '',
  supplier: linkedRecord(warranty?.supplier_id, warranty?.supplier_name),
  supplierId: warranty?.supplier_id ?? '',
  saleNumber: warranty?.sale_number ?? '',
  quantity: warranty?.quantity ?? 1,
  status: warranty?.status ?? 'opened',
  defectDescription: warranty?.defect_description ?? '',
  inspectionNotes: warranty?.inspection_notes ?? '',
  resolution: warranty?.resolution ?? '',
  returnToStock: warranty?.return_to_stock ?? 0,
  exchangeBlocked: warranty?.exchange_blocked ?? 0,
  blockReason: warranty?.block_reason ?? '',
})

/**
 * The first number that is filled in wins, in this order: a part with no part number but with an
 * OEM code and a barcode shows the OEM code.
 */
const numberOn = ({ part_number, oem_code, barcode }: LookupRecord) =>
  textOf(part_number) || textOf(oem_code) || textOf(barcode)

/** By any number that is known of it: who brings a part back has it in the hand. */
const partLookup: Lookup = {
  ...goodsLookup,
  placeholder: 'Nome, número da peça, OEM ou barras',
  // The channel may answer with a plain array or with a page, and the lookup needs the rows in
  // both cases. One page of 20 is asked for; a longer result is narrowed by typing more.
  async find(query) {
    const found = await rendererApi.invoke('autoparts:products:search', { query, page: 1, pageSize: 20 })
    return Array.isArray(found) ? found : found.rows
  },
  // In the result list a part without any number is still told apart by its id, as "#57". The
  // chosen text has no such fallback.
  details: part => numberOn(part) || `#${part.id}`,
  chosen: numberOn,
}

/**
 * The keys are also field names in the form: LinkField uses product both to find its lookup here
 * and to build productId.
 */
const lookups = { product: partLookup, supplier: people.supplier }

/** A product or a supplier, linked by searching for it. */
function LinkField({ of: name, label, required }: { of: 'product' | 'supplier'; label: string; required?: boolean }) {
  // Object and id are changed in one edit, so the name on screen and the id that is saved stay
  // together. Clearing the field sets the object to null and the id to an empty text.
  const { record, edit } = useRecord()
  return (
    <RecordField name={`${name}Id`} label={label}>
      <RecordLookupField
        of={lookups[name]}
        name={`${name}Id`}
        label={label}
        required={required}
        value={record[name] as LookupRecord | null}
        onChange={found => edit({ [name]: found, [`${name}Id`]: found?.id ?? '' })}
      />
    </RecordField>
  )
}

/**
 * The sale number is put in upper case and stripped of spaces as it is typed: "ab 123" becomes
 * "AB123".
 */
const ClaimPart = () => (
  <>
    <div className="fields order-fields">
      <LinkField of="product" label="Produto" required />
      <TextField
        name="saleNumber"
        label="Venda / cupom"
        placeholder="Número que está no cupom"
        maxLength={40}
        clean={typed => typed.toUpperCase().replace(/\s/g, '')}
      />
      <NumberField name="quantity" label="Quantidade" required />
      <CustomerField />
      <VehicleField />
      <LinkField of="supplier" label="Fornecedor" />
    </div>
    <div className="fields">
      <TextAreaField name="defectDescription" label="Defeito relatado" rows={3} required maxLength={3000} />
    </div>
  </>
)

function InspectionPart() {
  // Read here so that the reason for a block appears as soon as its switch is turned on, and is
  // hidden while the switch is off.
  const { record } = useRecord()
  return (
    <>
      <div className="fields">
        <SelectField name="status" label="Status" options={statusChoices} />
        <TextAreaField name="inspectionNotes" label="Inspeção / laudo" rows={3} maxLength={3000} />
        <TextAreaField name="resolution" label="Solução" rows={2} maxLength={2000} />
      </div>
      <SwitchField name="returnToStock" title="Retornar ao estoque quando aprovada" />
      <SwitchField name="exchangeBlocked" title="Bloquear troca por regra da loja" />
      {isSet(record.exchangeBlocked) && (
        <div className="fields">
          <TextField name="blockReason" label="Motivo do bloqueio" full maxLength={1000} />
        </div>
      )}
    </>
  )
}

/**
 * The names under fields must match those of the inputs in the content, and the ids are what opens
 * and missing point to. Linked records are listed by their id field, not by the object.
 */
const parts: RecordPart<PartId>[] = [
  {
    id: 'claim',
    title: 'Peça, cliente e defeito',
    fields: [
      ...['productId', 'saleNumber', 'quantity', 'customerId', 'customerVehicleId', 'supplierId'],
      'defectDescription',
    ],
    // A short preview of the part, cut at 200 characters because a defect may run to 3000.
    holds: ({ defectDescription }) => textOf(defectDescription).slice(0, 200),
    content: <ClaimPart />,
  },
  {
    id: 'inspection',
    title: 'Inspeção e solução',
    fields: ['status', 'inspectionNotes', 'resolution', 'returnToStock', 'exchangeBlocked', 'blockReason'],
    // An empty resolution is filtered out, so the status then stands without a trailing dot.
    holds: ({ status, resolution }) =>
      [warrantyStatusText(textOf(status)), textOf(resolution).slice(0, 200)].filter(Boolean).join(' • '),
    content: <InspectionPart />,
  },
]

/**
 * Gives false when both are present, and otherwise one entry that names the field to fill in. The
 * product comes first: with both absent it points to productId, and to defectDescription once a
 * product is chosen. The message is the same for both.
 */
const missing = (record: Fields) => [
  (!idOf(record.productId) || !textOf(record.defectDescription)) && {
    tab: 'claim' as const,
    field: idOf(record.productId) ? 'defectDescription' : 'productId',
    message: 'Informe o produto e o defeito relatado.',
  },
]

const nameOf = (found: unknown): string => textOf((found as LookupRecord | null)?.name)

/** The claim in a few lines, and what will become of the part. */
function Summary({ warranty }: { warranty: ListedWarranty | undefined }) {
  const { record } = useRecord()
  const returned = warranty?.stock_returned_at
  // A return that has already happened outranks the switch and shows its date. Otherwise the
  // unsaved form decides: with the switch on, status opened reads "Volta quando aprovada", and
  // changing it to approved turns that into "Volta ao salvar" at once. With the switch off the
  // part does not go back.
  const fate = returned
    ? `Voltou em ${formatDate(returned)}`
    : isSet(record.returnToStock)
      ? record.status === 'approved'
        ? 'Volta ao salvar'
        : 'Volta quando aprovada'
      : 'Não volta'
  return (
    <section className="aside" aria-label="Resumo da garantia">
      <Head
        above={warranty?.protocol ?? 'GARANTIA AUTOPEÇAS'}
        title={nameOf(record.product) || 'Produto'}
        below={nameOf(record.customer) || 'Consumidor'}
      />
      <dl className="bill">
        <Line name="Status">{warrantyStatusText(textOf(record.status))}</Line>
        <Line name="Quantidade">{formatQuantity3(record.quantity)}</Line>
        <Line name="Estoque">{fate}</Line>
      </dl>
    </section>
  )
}

/** A part came back: its claim is opened, or goes on. */
export function WarrantyEditor({
  warranty,
  onSaved,
  onClose,
}: {
  /**
   * Undefined means a new claim; the title, the opening part, the note and the id sent on saving
   * all follow from it.
   */
  warranty: ListedWarranty | undefined
  onSaved(warranty: ListedWarranty): void
  onClose(): void
}) {
  return (
    <RecordEditor
      title={warranty?.protocol ?? 'Nova garantia'}
      form={warrantyForm(warranty)}
      isNew={!warranty}
      parts={parts}
      opens={warranty ? 'inspection' : 'claim'}
      missing={missing}
      note={warranty ? '' : 'O número da venda está no cupom do cliente.'}
      saveLabel="Salvar processo"
      onSave={async sent => {
        // The id is added only for an existing claim, since spreading undefined adds nothing. It
        // is laid over the form last, so no field of the form can replace it.
        const form = { ...sent, ...(warranty && { id: warranty.id }) }
        // onSaved runs only after the save has succeeded; a failure rejects the promise that
        // RecordEditor gets from onSave.
        onSaved((await rendererApi.invoke('autoparts:warranties:save', form)).warranty)
      }}
      onClose={onClose}
      summary={<Summary warranty={warranty} />}
    />
  )
}
