import {
  ArrowLeftRight,
  Banknote,
  BookOpen,
  Building2,
  Cloud,
  Ellipsis,
  GraduationCap,
  IdCard,
  LogOut,
  Maximize,
  Minimize,
  Power,
  RefreshCw,
} from 'lucide-react'
import { useNavigate } from 'react-router'
import { roleLabels } from '../../../../common/people/roles'
import { rendererApi } from '../../client'
import { errorMessage } from '../../error-message'
import { type MenuItem, PopupMenu } from '../../kit/choices/PopupMenu'
import { notify } from '../../kit/notices/notify'
import { labelOf } from '../../words/labels'
import { useMaintenanceEnd } from '../Banners'
import { openLayer } from '../layer'
import { openCashSessionOf, useShell } from '../shell'

const quit = () =>
  rendererApi
    .invoke('app:quit')
    .catch(failure => notify(errorMessage(failure, 'Não foi possível fechar o aplicativo.'), 'error'))

/** What belongs to the person and the computer, not to a screen. */
export function MoreMenu() {
  const shell = useShell(
    'operator',
    'account',
    'connection',
    'switching',
    'cash',
    'menu',
    'kiosk',
    'toggleKiosk',
    'startTour',
    'sync',
    'logoutAccount',
    'training',
  )
  const { operator, account, connection, switching, training } = shell
  const navigate = useNavigate()
  const cashOpen = !!openCashSessionOf(shell.cash.status)
  const maintenance = useMaintenanceEnd()
  const own: MenuItem[] = account.maintenance
    ? []
    : [
        { icon: IdCard, label: 'Meu perfil', small: 'Dados e PIN do operador', onPress: () => openLayer('profile') },
        {
          icon: Building2,
          label: 'Trocar empresa',
          small: 'Até 3 contas, sem misturar dados',
          onPress: () => openLayer('companies'),
        },
      ]

  const items: (MenuItem | false | undefined)[] = [
    {
      icon: Cloud,
      label: operator.name,
      small: `${labelOf(roleLabels, operator.role) ?? operator.role} • ${connection.detail}`,
      disabled: true,
      onPress() {},
    },
    shell.menu.some(({ route }) => route === '/caixa') && {
      icon: Banknote,
      label: 'Caixa',
      small: cashOpen ? 'Aberto agora' : 'Fechado',
      onPress: () => navigate(`/caixa?action=${cashOpen ? 'close' : 'open'}`),
    },
    {
      icon: shell.kiosk ? Minimize : Maximize,
      ...(shell.kiosk
        ? { label: 'Liberar computador', small: 'Sair da tela protegida' }
        : { label: 'Modo caixa', small: 'Tela cheia protegida' }),
      onPress: shell.toggleKiosk,
    },
    training.hasChoice && {
      icon: GraduationCap,
      ...(training.state?.trainingMode
        ? { label: 'Ir para produção', small: 'Vendas com nota fiscal' }
        : { label: 'Ir para treinamento', small: 'Vendas sem nota fiscal' }),
      disabled: training.busy,
      onPress: () => training.change(!training.state?.trainingMode),
    },
    shell.startTour && {
      icon: BookOpen,
      label: 'Guia rápido',
      small: 'Rever o primeiro acesso',
      onPress: shell.startTour,
    },
    {
      icon: RefreshCw,
      label: 'Sincronizar',
      small: 'Enviar e receber dados',
      disabled: shell.sync.busy,
      onPress: shell.sync.run,
    },
    ...own,
    switching && { icon: ArrowLeftRight, label: switching.label, small: switching.detail, onPress: switching.run },
    account.maintenance
      ? {
          icon: LogOut,
          label: maintenance.busy ? 'Encerrando manutenção...' : 'Encerrar acesso técnico',
          disabled: maintenance.busy,
          onPress: maintenance.end,
        }
      : {
          icon: LogOut,
          label: 'Sair desta conta',
          small: 'Pede e-mail e senha para voltar',
          onPress: shell.logoutAccount,
        },
    { icon: Power, label: 'Fechar o PDV', onPress: quit },
  ]
  return <PopupMenu icon={Ellipsis} label="Mais" items={items.filter(item => !!item)} />
}
