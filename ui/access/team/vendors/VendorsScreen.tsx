/*
 * Lists vendors ranked for a chosen period, with search, totals, settings and team goals around
 * the table. One period state feeds the ranking request and the sales dialog, so a row and its
 * details cover the same span. The search narrows the rows in memory, while the totals in the
 * footer keep to the whole answer. Dialogs open through a single layer state, and saving a vendor
 * or a bulk commission reloads the ranking.
 */
import '../../../../assets/styles/team.css'
import { ChevronDown, MessageCircle, Pencil, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { currency } from '../../../../common/money'
import { foldSearchText } from '../../../../common/text'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { Notice } from '../../../shell/kit/notices/Notice'
import { isAdministrator } from '../../../shell/layout/access'
import { useShell } from '../../../shell/layout/shell'
import { useRequest } from '../../../shell/request'
import { currentMonth, todayLocal } from '../../../shell/words/dates'
import { TeamGoalsPanel } from '../goals/TeamGoalsPanel'
import { percentText } from '../percent'
import { useLinkedRow } from '../use-linked-row'
import { useVendorSettings } from './use-vendor-settings'
import { VendorEditor } from './VendorEditor'
import { VendorSales } from './VendorSales'
import { VendorSettings } from './VendorSettings'
import { type Vendor, vendorNumber, vendorPhone } from './vendor'

/**
 * At most one dialog is open at a time. An edit layer with a null vendor is the form for a new
 * one, which is why only the sales layer insists on a vendor.
 */
type Layer = { kind: 'sales'; vendor: Vendor } | { kind: 'edit'; vendor: Vendor | null }

/** The people who are credited with sales: what they sold, what they earn by it, and the rules for both. */
export function VendorsScreen() {
  const { operator, managedTerminal } = useShell('operator', 'managedTerminal')
  const maySet = isAdministrator(operator)
  // Stricter than maySet: on a managed terminal an administrator still sees the settings, but gets
  // no pencil, no button for a new vendor and no bulk commission.
  const mayEdit = maySet && !managedTerminal
  // Starts with the first of the current month up to today and with no hours set. The object
  // counts on the first render only; afterwards the four inputs own it.
  const [period, setPeriod] = useState({
    dateFrom: `${currentMonth()}-01`,
    dateTo: todayLocal(),
    hourFrom: '',
    hourTo: '',
  })
  const ranking = useRequest('vendors:performance', period)
  // Read even when the panel is not shown, because the vendor editor takes its default commission
  // from here.
  const settings = useVendorSettings()
  const [search, setSearch] = useState('')
  const [layer, setLayer] = useState<Layer | null>(null)
  const close = () => setLayer(null)
  // A vendor handed over by this hook opens the same sales dialog as a click on its row.
  useLinkedRow(ranking.data, vendor => setLayer({ kind: 'sales', vendor }))

  // For the refresh button, which renews both sources though its busy state follows the ranking
  // alone. Changes to vendors reload just the ranking, as they leave the settings untouched.
  function reload() {
    ranking.reload()
    settings.reload()
  }

  // Folded by the same function as the vendor's texts below, so that the two sides can be
  // compared.
  const wanted = foldSearchText(search)
  // Stays undefined until the ranking has data, which the table can tell from an empty list. One
  // matching text out of the five is enough to keep a vendor.
  const found = ranking.data
    ?.filter(vendor =>
      [vendor.name, vendor.document, vendor.phone, vendor.whatsapp, vendorNumber(vendor)].some(text =>
        foldSearchText(text).includes(wanted),
      ),
    )
    .map((vendor, at) => ({ ...vendor, place: at + 1 }))

  // Draws one end of the period. The name of the field picks the input: dateFrom gives a date
  // picker, hourFrom a time picker, so a new field has to follow that naming. The other three
  // values are carried over on each change, and a cleared input stores an empty string.
  const edge = (field: keyof typeof period, label: string) => (
    <input
      className="input"
      type={field.startsWith('date') ? 'date' : 'time'}
      aria-label={label}
      title={label}
      value={period[field]}
      onChange={({ target }) => setPeriod({ ...period, [field]: target.value })}
    />
  )

  return (
    <main className="split">
      <div className="work team-list">
        <Goals />
        <Head
          level={1}
          above="EQUIPE COMERCIAL E COMISSÕES"
          title="Vendedores"
          below="Libere vendedores no carrinho, pergunte “alguém te atendeu?” e acompanhe ranking por dia, semana, mês, hora ou período personalizado."
        >
          <Button look="ghost" icon={RefreshCw} busy={ranking.busy} onClick={reload}>
            Atualizar
          </Button>
        </Head>
        {maySet && (
          <VendorSettings
            settings={settings}
            vendors={ranking.data?.length}
            mayEdit={mayEdit}
            onChanged={ranking.reload}
          />
        )}
        <search className="vendor-tools">
          <SearchInput
            label="Buscar vendedor"
            placeholder="Buscar por nome, CPF, telefone ou número do vendedor..."
            value={search}
            onChange={setSearch}
          />
          {edge('dateFrom', 'De')}
          até
          {edge('dateTo', 'Até')}
          {edge('hourFrom', 'Hora inicial')}
          {edge('hourTo', 'Hora final')}
          <small className="quiet">{ranking.data?.[0]?.sales_reach}</small>
        </search>
        <Notice of={ranking} />
        <Table
          columns={columnsFor(mayEdit ? vendor => setLayer({ kind: 'edit', vendor }) : undefined)}
          rows={found}
          rowKey={({ id }) => id}
          onOpen={vendor => setLayer({ kind: 'sales', vendor })}
          empty={<EmptyState title="Nenhum vendedor neste período" text="Cadastre vendedor ou altere o filtro." />}
        />
      </div>
      <footer className="vendor-sums">
        <Sums vendors={ranking.data ?? []} />
        {mayEdit && (
          <NextStep hint="Comissão, meta e bônus" onClick={() => setLayer({ kind: 'edit', vendor: null })}>
            Novo vendedor
          </NextStep>
        )}
      </footer>

      {layer?.kind === 'sales' && <VendorSales vendor={layer.vendor} period={period} onClose={close} />}
      {layer?.kind === 'edit' && (
        <VendorEditor
          vendor={layer.vendor}
          defaultCommission={Number(settings.values.vendors_default_commission) || 0}
          onSaved={() => {
            // Closed first, so the dialog does not stay open while the ranking is read again.
            close()
            ranking.reload()
          }}
          onClose={close}
        />
      )}
    </main>
  )
}

/** Opened, it is as long as the team; the ranking is what most come for. */
function Goals() {
  // Mirrors the open state of the details element, so the panel is mounted when it is unfolded and
  // unmounted, with its state, when it is folded.
  const [open, setOpen] = useState(false)
  return (
    <details className="vendor-goals" onToggle={event => setOpen(event.currentTarget.open)}>
      <summary>
        Metas e resultados da equipe
        <Icon of={ChevronDown} />
      </summary>
      {open && <TeamGoalsPanel kind="vendor" />}
    </details>
  )
}

/**
 * Gets the whole ranking and not the rows found by the search, so typing there leaves these totals
 * alone. Before the ranking is there it gets an empty list and shows zeros.
 */
function Sums({ vendors }: { vendors: readonly Vendor[] }) {
  // Adds up one numeric field from 0, so vendors with 3 and 4 sales give 7. The listed names are
  // limited to fields that make sense as a sum; a percentage would not.
  const sum = (field: 'sale_count' | 'total_sales' | 'commission_due' | 'goal_bonus_due') =>
    vendors.reduce((total, vendor) => total + vendor[field], 0)
  return [
    ['Vendedores', vendors.length],
    ['Vendas atribuídas', sum('sale_count')],
    ['Total vendido', currency(sum('total_sales'))],
    ['Comissões', currency(sum('commission_due'))],
    ['Metas batidas', vendors.filter(vendor => vendor.goal_reached).length],
    ['Bônus alcançados', currency(sum('goal_bonus_due'))],
  ].map(([name, figure]) => (
    <p key={name} className="two">
      <small className="quiet">{name}</small>
      <b>{figure}</b>
    </p>
  ))
}

/**
 * Builds the columns for one render. Without an edit function the pencil is left out, while the
 * button for messages stays. Rows need the place added by the screen, as a plain vendor has none.
 */
function columnsFor(edit: ((vendor: Vendor) => void) | undefined): Column<Vendor & { place: number }>[] {
  return [
    { key: 'place', label: 'Ranking', like: '#1', cell: ({ place }) => `#${place}` },
    {
      key: 'name',
      label: 'Vendedor',
      like: 'Um nome qualquer',
      cell: vendor => (
        <span className="two">
          {vendor.name}
          <small className="quiet">{vendor.document || 'Sem CPF'}</small>
        </span>
      ),
    },
    { key: 'number', label: 'Número', like: '10', cell: vendorNumber },
    { key: 'sales', label: 'Vendas', number: true, like: '00', cell: ({ sale_count }) => sale_count },
    { key: 'total', label: 'Faturamento', number: true, cell: ({ total_sales }) => moneyText(total_sales) },
    {
      key: 'goal',
      label: 'Meta / conclusão',
      number: true,
      // Whether the goal is reached comes with the vendor and is not worked out from the
      // percentage here; it sets both the colour and the added word.
      cell: vendor => (
        <span className="two">
          {moneyText(vendor.goal_amount)}
          <small className={vendor.goal_reached ? 'gain' : 'quiet'}>
            {percentText(vendor.goal_progress_percent)} {vendor.goal_reached && '• batida'}
          </small>
        </span>
      ),
    },
    { key: 'profit', label: 'Lucro', number: true, cell: ({ total_profit }) => moneyText(total_profit) },
    {
      key: 'commission',
      label: 'Comissão + bônus',
      number: true,
      // The two amounts are shown apart and not summed: 120 of commission with a bonus of 50 reads
      // 120 above and 50 below. A bonus of 0 is left out.
      cell: vendor => (
        <span className="two">
          {moneyText(vendor.commission_due)}
          <small className="quiet">
            {percentText(vendor.commission_percent)}
            {vendor.goal_bonus_due > 0 && ` • Bônus: ${moneyText(vendor.goal_bonus_due)}`}
          </small>
        </span>
      ),
    },
    {
      key: 'actions',
      label: 'Ações',
      number: true,
      // The WhatsApp number is preferred and the phone is the fallback; with neither there is no
      // message button.
      cell: vendor => (
        <span className="team-actions">
          {vendorPhone(vendor) && (
            <IconButton
              icon={MessageCircle}
              label={`WhatsApp de ${vendor.name}`}
              onClick={() =>
                rendererApi.invoke('contacts:open-whatsapp', {
                  phone: vendorPhone(vendor),
                  message: `Olá, ${vendor.name}!`,
                })
              }
            />
          )}
          {edit && <IconButton icon={Pencil} label={`Editar ${vendor.name}`} onClick={() => edit(vendor)} />}
        </span>
      ),
    },
  ]
}
