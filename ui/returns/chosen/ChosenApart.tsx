import { X } from 'lucide-react'
import { textOf } from '../../../common/fields'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { formatDayAndTime } from '../../shell/words/dates'
import { formatQuantity3 } from '../../shell/words/formats'
import { originText } from '../list/columns'
import { type ApartItem, partyText } from '../list/returns'
import { reasonText } from '../reasons'

/** Something that was set apart and waits for somebody who decides. */
export const ChosenApart = ({ item, onClose }: { item: ApartItem; onClose(): void }) => (
  <section className="aside" aria-label="Produto em quarentena">
    <Head above={item.returned.return_number} title={item.product_name} below={textOf(item.variant_name)}>
      <IconButton icon={X} label="Voltar ao resumo" onClick={onClose} />
    </Head>
    <dl className="bill">
      <Line name="Quantidade" hint={originText(item)} strong>
        {formatQuantity3(item.quantity)} {item.unit || 'UN'}
      </Line>
      <Line name="Custo">{moneyText(item.quantity * item.unit_cost)}</Line>
      <Line name="Devolução">
        {partyText(item.returned)} • {formatDayAndTime(item.returned.created_at)}
      </Line>
    </dl>
    <p className="quiet">{reasonText(item.returned)}</p>
  </section>
)
