/*
 * Lists the cars of customers a page at a time and puts the chosen one beside the list. The one
 * `cars` object from `useRecords` goes both to RecordsScreen, which searches and opens the editor,
 * and to RecordTable, which draws rows and turns pages, so the row the table rests on is the one
 * ChosenCar shows. `open` comes down from RecordsScreen, so opening a row and pressing "Editar"
 * lead to the same CarEditor.
 */
import { CarFront } from 'lucide-react'
import { Link } from 'react-router'
import type { Page } from '../../../../main/frame/paging'
import { rendererApi } from '../../../../ui/shell/client'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { EmptyState } from '../../../../ui/shell/kit/lists/EmptyState'
import type { Column } from '../../../../ui/shell/kit/lists/Table'
import { plateText } from '../../common/plate'
import type { ListedCustomerVehicle } from '../../main/records'
import { RecordsScreen } from '../list/RecordsScreen'
import { RecordTable } from '../list/RecordTable'
import { type PageQuery, useRecords } from '../list/use-records'
import { CarEditor } from './CarEditor'
import { ChosenCar } from './ChosenCar'
import { carName, carYears, kilometers } from './words'

const columns: Column<ListedCustomerVehicle>[] = [
  { key: 'plate', label: 'Placa', like: 'ABC-1D23', cell: ({ plate }) => plateText(plate) || 'SEM PLACA' },
  {
    key: 'car',
    label: 'Veículo',
    like: 'Montadora • Modelo',
    // The years are not passed on, so the name comes without one; they have a column of their own.
    cell: ({ make, model, version }) => carName({ make, model, version }) || 'Veículo sem descrição',
  },
  { key: 'years', label: 'Ano / modelo', cell: carYears },
  { key: 'customer', label: 'Cliente', like: 'O nome de um cliente', cell: ({ customer_name }) => customer_name },
  { key: 'mileage', label: 'Quilometragem', number: true, cell: ({ mileage }) => kilometers(mileage) },
]

/**
 * Stands outside the component because `useRecords` needs the same function at every drawing. The
 * cast only tells the compiler what shape to expect; nothing checks the answer at run time.
 */
const request = (query: PageQuery) =>
  rendererApi.invoke('autoparts:customer-vehicles:list', query) as Promise<Page<ListedCustomerVehicle>>

/** All cars that customers have, and the one that somebody asks about. */
export function CustomerGaragePanel() {
  const cars = useRecords(request)
  // Undefined while there is no answer; the count and the table's page are then undefined too.
  const { found } = cars
  // `onSaved` is called without a row, so after a save RecordsScreen speaks, closes the editor and
  // refreshes, but does not choose another car.
  return (
    <RecordsScreen
      records={cars}
      page={found}
      search={{ label: 'Buscar veículo', placeholder: 'Placa, cliente, montadora, modelo, Renavam ou chassi' }}
      count={found && `${found.total} veículo(s) salvo(s)`}
      add="Adicionar veículo"
      saved="Veículo salvo no histórico do cliente."
      resting={
        <section className="aside" aria-label="Clientes e veículos">
          <Head
            title="Garagem completa de cada cliente"
            below="Placa, Renavam, chassi, motor, quilometragem e histórico evitam a venda de peça incompatível."
          />
          <Link className="btn" to="/clientes">
            Cadastro de clientes
          </Link>
        </section>
      }
      beside={(car, corner, open) => <ChosenCar car={car} corner={corner} onEdit={open} />}
      editor={(car, onSaved, onClose) => <CarEditor car={car} onSaved={() => onSaved()} onClose={onClose} />}
    >
      {open => (
        <RecordTable
          className="parts-cars"
          records={cars}
          page={found}
          columns={columns}
          onOpen={open}
          empty={
            <EmptyState
              icon={CarFront}
              title="Nenhum veículo encontrado"
              text="Procure por outra placa, ou adicione o veículo ao seu dono."
            />
          }
        />
      )}
    </RecordsScreen>
  )
}
