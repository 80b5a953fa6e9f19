import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { Button } from '../../kit/buttons/Button'
import { Icon } from '../../kit/buttons/Icon'
import { Segmented } from '../../kit/choices/Segmented'
import { Modal } from '../../kit/dialogs/Modal'
import { EmptyState } from '../../kit/lists/EmptyState'
import { warn } from '../../kit/notices/warn'
import { screens } from '../../routes'
import { formatDayAndTime } from '../../words/dates'
import { isPosRoute } from '../access'
import { mainMenu } from '../menu/menu'
import { useShell } from '../shell'
import { type Notice, type NoticeCategory, noticeCategories } from './notice-list'

/** What happened and what is due, in one place that never covers the sale by itself. */
export function NoticeCentre({
  notices,
  onClear,
  onClose,
}: {
  notices: readonly Notice[]
  onClear(): void
  onClose(): void
}) {
  const navigate = useNavigate()
  const [category, setCategory] = useState<NoticeCategory>('all')
  const inCategory = (of: NoticeCategory) => (of === 'all' ? notices : notices.filter(notice => notice.category === of))
  const shown = inCategory(category)

  const { menu } = useShell('menu')
  /** Some notices speak of a screen that this till, or whoever works at it, does not have. */
  function isThere(route: string) {
    const [path] = route.split('?')
    const known = (rows: readonly { route: string }[]) => rows.some(row => row.route === path)
    return known(menu) || isPosRoute(path!) || (!known(mainMenu) && screens.some(screen => screen.path === path))
  }
  const placeOf = ({ route, otherwise }: Notice) => [route, otherwise].find(place => place && isThere(place))
  function follow(notice: Notice) {
    const place = placeOf(notice)
    if (notice.route && !place) return warn('A tela deste aviso não está disponível neste caixa.')
    onClose()
    if (place) navigate(place)
  }

  return (
    <Modal
      title="Avisos importantes"
      className="side notification-center-drawer-v651"
      closeLabel="Fechar avisos"
      closeOnBackdrop
      onClose={onClose}
      footer={
        <>
          <small className="quiet">{notices.length} aviso(s) carregado(s)</small>
          {notices.length > 0 && (
            <Button look="ghost" onClick={onClear}>
              Limpar avisos locais
            </Button>
          )}
        </>
      }
    >
      <p className="quiet">Vendas, falhas, estoque, contas e lembretes em um só lugar.</p>
      <Segmented
        label="Categorias"
        value={category}
        onChange={setCategory}
        choices={(Object.keys(noticeCategories) as NoticeCategory[])
          .filter(of => of === 'all' || of === category || inCategory(of).length > 0)
          .map(of => ({
            value: of,
            label: (
              <>
                {noticeCategories[of]} <small>{inCategory(of).length}</small>
              </>
            ),
          }))}
      />
      {shown.length === 0 && (
        <EmptyState
          title="Nenhum aviso nesta categoria"
          text="Quando algo exigir atenção, aparecerá aqui sem cobrir a tela do caixa."
        />
      )}
      <div className="menu notices">
        {shown.map(notice => (
          <button key={notice.id} type="button" data-type={notice.type} onClick={() => follow(notice)}>
            <span className="two">
              <b>{notice.title}</b>
              {notice.message !== notice.title && notice.message}
              <small className="quiet">{formatDayAndTime(notice.createdAt)}</small>
            </span>
            {placeOf(notice) && <Icon of={ChevronRight} />}
          </button>
        ))}
      </div>
    </Modal>
  )
}
