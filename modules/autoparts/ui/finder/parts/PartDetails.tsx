/*
 * Loads the details of one product by its id and lists its places, the cars it fits and its
 * related parts, leaving out a list that is empty. PartDetails only turns the product into an id;
 * Details sends the request and shows the error, the loading line or the lists. The id is the key
 * as well, so another product starts with a fresh Details and nothing of the former one stays.
 */
import { type Fields, idOf, numberOf, textOf } from '../../../../../common/fields'
import { moneyText } from '../../../../../ui/shell/kit/fields/money-text'
import { Loading } from '../../../../../ui/shell/kit/lists/Loading'
import { Notice } from '../../../../../ui/shell/kit/notices/Notice'
import { useRequest } from '../../../../../ui/shell/request'
import { formatQuantity3 } from '../../../../../ui/shell/words/formats'
import { positionName } from '../../../common/fitment'
import { relationNames } from './relations'

/**
 * A value without text drops out together with its separator: "Loja", an empty one and "Prateleira
 * 3" give "Loja • Prateleira 3".
 */
const joined = (...parts: unknown[]) => parts.map(textOf).filter(Boolean).join(' • ')

/** Where a part lies, which cars it fits and what goes with it, under its price. */
export const PartDetails = ({ product }: { product: Fields }) => (
  <Details key={idOf(product.id)} productId={idOf(product.id)} />
)

function Details({ productId }: { productId: number }) {
  const details = useRequest('autoparts:product:details', { productId })
  // Tested before the data, or a first request that failed would show the loading line for good.
  if (details.error) return <Notice type="error">{details.error}</Notice>
  if (!details.data) return <Loading title="Carregando aplicações e localizações…" />
  // Of the compatibility states, 'confirmed' goes without a remark and 'check' asks for a look,
  // with the restrictions if there are some. Whatever else comes falls to the warning not to sell,
  // so a new state is taken as unfit until it gets a branch of its own.
  const { fitments, locations, relations } = details.data
  // Places show what is left after reservations: 10 in stock with 3 reserved read as 7. A fitment
  // with a first year but no last one covers that year alone, "2014 a 2014"; without a first year
  // the last one isn't looked at.
  return (
    <div className="finder-details">
      {locations.length > 0 && (
        <ul aria-label="Localizações">
          {locations.map(place => (
            <li key={place.id}>
              {joined(
                place.store_name,
                place.warehouse,
                place.aisle && `Corredor ${place.aisle}`,
                place.shelf && `Prateleira ${place.shelf}`,
                place.bin_location && `Posição ${place.bin_location}`,
              )}
              <b>{formatQuantity3(place.stock - numberOf(place.reserved_stock))} disponível</b>
            </li>
          ))}
        </ul>
      )}
      {fitments.length > 0 && (
        <ul aria-label="Aplicações">
          {fitments.map(fitment => (
            <li key={fitment.id}>
              <span className="two">
                {joined(
                  [fitment.make, fitment.model, fitment.version].map(textOf).filter(Boolean).join(' '),
                  fitment.year_start
                    ? `${fitment.year_start} a ${fitment.year_end || fitment.year_start}`
                    : 'Todos os anos cadastrados',
                )}
                <small>{joined(positionName(fitment.position), fitment.engine, fitment.notes)}</small>
              </span>
              {fitment.compatibility_status !== 'confirmed' && (
                <small className="check">
                  {fitment.compatibility_status === 'check'
                    ? ['Exige conferência', fitment.restrictions].filter(Boolean).join(': ')
                    : 'Não vender para este veículo'}
                </small>
              )}
            </li>
          ))}
        </ul>
      )}
      {relations.length > 0 && (
        <ul aria-label="Peças relacionadas">
          {relations.map(relation => (
            <li key={relation.id}>
              <span className="two">
                {relation.related_name}
                <small>{relationNames[relation.relation_type]}</small>
              </span>
              <b>
                {moneyText(relation.related_price)} • {formatQuantity3(relation.related_stock)}
              </b>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
