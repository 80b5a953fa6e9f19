import { type Fields, idOf, textOf } from '../../../../common/fields'

const joined = (parts: readonly unknown[], sign = ' • ') =>
  parts
    .map(part => part && textOf(part))
    .filter(Boolean)
    .join(sign)

/** "Fiat • Uno • Way • 2014" */
export const carName = ({ make, model, version, model_year, manufacture_year }: Fields): string =>
  joined([make, model, version, idOf(model_year) || idOf(manufacture_year)])

/** "2013 / 2014" */
export const carYears = ({ manufacture_year, model_year }: Fields): string =>
  idOf(manufacture_year) || idOf(model_year) ? `${idOf(manufacture_year) || '—'} / ${idOf(model_year) || '—'}` : '—'

export const kilometers = (mileage: unknown): string => `${idOf(mileage).toLocaleString('pt-BR')} km`
