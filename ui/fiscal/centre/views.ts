/*
 * Names the views of the fiscal centre and gives them their icons and words. The set-up views are
 * derived from `FiscalPage`, without 'all' and with 'diagnostic' added, so a page added to the
 * common type has to be described here too. `setUpViews` is tied to that type, while `otherViews`
 * is a plain object with its own keys.
 */
import {
  Building2,
  FileKey,
  FlaskConical,
  LayoutGrid,
  ListTodo,
  type LucideIcon,
  MapPinned,
  Percent,
  ReceiptText,
  ScrollText,
  ServerCog,
  UserRoundCog,
} from 'lucide-react'
import type { FiscalPage } from '../../../common/fiscal/sections'

/** A page of the set-up. The last one tests it and stores nothing of its own. */
export type SetUpView = Exclude<FiscalPage, 'all'> | 'diagnostic'
/** What suppliers sent stands behind the documents. */
export type CentreView = 'overview' | 'queue' | 'documents' | 'purchases' | SetUpView

/**
 * Only set-up pages need all four parts; the entries of `otherViews` make do with an icon and a
 * label.
 */
type View = { Icon: LucideIcon; label: string; above: string; title: string }

/**
 * The `Record` type makes the compiler refuse a missing page as well as an unknown one.
 */
export const setUpViews: Record<SetUpView, View> = {
  company: { Icon: Building2, label: 'Empresa', above: 'DADOS DO EMISSOR', title: 'Empresa e endereço fiscal' },
  certificate: {
    Icon: FileKey,
    label: 'Certificado',
    above: 'CERTIFICADO DIGITAL A1',
    title: 'PFX/P12 e senha protegida',
  },
  nfce: {
    Icon: ReceiptText,
    label: 'NFC-e 65',
    above: 'NFC-e • MODELO 65',
    title: 'Numeração e CSC separados por ambiente',
  },
  tax: {
    Icon: Percent,
    label: 'Tributação',
    above: 'TRIBUTAÇÃO PADRÃO • ICMS + IBS/CBS',
    title: 'Fallback automático quando o produto não possuir tributação própria',
  },
  technical: {
    Icon: UserRoundCog,
    label: 'Responsável técnico',
    above: 'RESPONSÁVEL TÉCNICO',
    title: 'Dados do desenvolvedor do sistema',
  },
  provider: {
    Icon: ServerCog,
    label: 'Motor fiscal',
    above: 'MOTOR FISCAL E INFRAESTRUTURA',
    title: 'Cloud central com transporte SEFAZ pela VPS dedicada',
  },
  coverage: {
    Icon: MapPinned,
    label: '27 UFs',
    above: 'COBERTURA NACIONAL E PRONTIDÃO',
    title: 'Diagnóstico para as 27 UFs',
  },
  diagnostic: {
    Icon: FlaskConical,
    label: 'Diagnóstico',
    above: 'DIAGNÓSTICO E HOMOLOGAÇÃO',
    title: 'Teste de NFC-e modelo 65',
  },
}

/**
 * 'purchases' belongs to `CentreView` but has no entry here, so a `CentreView` must be narrowed
 * before it is used as a key.
 */
export const otherViews = {
  overview: { Icon: LayoutGrid, label: 'Visão geral' },
  queue: { Icon: ListTodo, label: 'Notas aguardando emissão' },
  documents: { Icon: ScrollText, label: 'Documentos fiscais' },
}
