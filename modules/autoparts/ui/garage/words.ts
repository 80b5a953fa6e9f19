/*
 * Puts a car's name, years and mileage into words for the garage views; in a name the model year
 * goes before the year of manufacture, which only fills in for it.
 */
import { type Fields, idOf } from '../../../../common/fields'
import { customerVehicleLabel } from '../../common/vehicle'

/** "Fiat • Uno • Way • 2014" */
export const carName = ({ make, model, version, model_year, manufacture_year }: Fields): string =>
  customerVehicleLabel({ make, model, version, year: idOf(model_year) || idOf(manufacture_year) })

/** "2013 / 2014" */
export const carYears = ({ manufacture_year, model_year }: Fields): string =>
  idOf(manufacture_year) || idOf(model_year) ? `${idOf(manufacture_year) || '—'} / ${idOf(model_year) || '—'}` : '—'

/**
 * 45000 gives "45.000 km".
 */
export const kilometers = (mileage: unknown): string => `${idOf(mileage).toLocaleString('pt-BR')} km`
