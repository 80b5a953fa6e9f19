/*
 * Lists the shop's drivers with their vehicle and present state, and leads to the dialog for
 * adding or changing one. Rows and rights both come from the shared overview in screen. The part
 * opens no dialog itself: it asks for a layer of kind 'driver', with a driver to edit or without
 * one to create.
 */
import { useRef } from 'react'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Initials } from '../../../../ui/shell/kit/figures/Initials'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { formatPhone } from '../../../../ui/shell/words/formats'
import type { DeliveryDriver } from '../../main/records'
import { usePartKeys } from '../frame/keys'
import { PartsMenu, Resting } from '../frame/Parts'
import type { Deliveries } from '../frame/use-deliveries'

/**
 * Stands outside the component, since the cells need nothing but their row; the array stays the
 * same one across renders.
 */
const columns: Column<DeliveryDriver>[] = [
  {
    key: 'name',
    label: 'Entregador',
    // An empty phone is passed over before formatPhone, so the small line just stays blank.
    cell: ({ name, phone }) => (
      <span className="profile">
        <Initials of={name.slice(0, 1)} />
        <span className="two">
          <span>{name}</span>
          <small className="quiet">{phone && formatPhone(phone)}</small>
        </span>
      </span>
    ),
  },
  {
    key: 'vehicle',
    label: 'Veículo',
    // Blank parts are dropped before joining: a plate without a vehicle shows no stray dot, and
    // the hint appears when both are missing.
    cell: ({ vehicle, plate }) => (
      <span className="quiet">{[vehicle, plate].filter(Boolean).join(' · ') || 'Veículo e placa opcionais'}</span>
    ),
  },
  {
    key: 'status',
    label: 'Situação',
    // Being on the road outranks the active flag: with in_transit 2 it reads '2 em entrega' even
    // for an inactive driver. At 0 the flag decides.
    cell: ({ in_transit, active }) =>
      in_transit ? `${in_transit} em entrega` : active ? 'Disponível' : <span className="quiet">Inativo</span>,
  },
]

/** Who drives for the shop, and who is on the road. A press opens the record, for whoever may change it. */
export function DriversPart({ screen }: { screen: Deliveries }) {
  const { found, openLayer } = screen
  // Shared by the button and the part's keys, so that the keyboard reaches the same button as the
  // mouse.
  const corner = useRef<HTMLButtonElement>(null)
  usePartKeys(screen, { next: corner })
  // Until the overview is there this is false, so rows don't open and the button stays disabled.
  const canManage = found?.canManage === true
  return (
    <>
      <div className="work listing">
        <Head title="Sua equipe de entrega" below="Veículo e placa ficam registrados em cada saída.">
          <PartsMenu screen={screen} />
        </Head>
        <div className="rows fixed delivery-drivers">
          <Table
            columns={columns}
            rows={found?.drivers}
            rowKey={({ id }) => id}
            onOpen={canManage ? driver => openLayer({ kind: 'driver', driver }) : undefined}
            empty={<EmptyState title="Cadastre o primeiro entregador para organizar as saídas." text="" />}
          />
        </div>
      </div>
      <Resting screen={screen} />
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        disabled={!canManage}
        hint={canManage ? undefined : 'Não liberado para este funcionário'}
        onClick={() => openLayer({ kind: 'driver' })}
      >
        Cadastrar entregador
      </NextStep>
    </>
  )
}
