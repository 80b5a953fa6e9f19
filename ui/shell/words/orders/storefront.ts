import {
  Clock,
  CreditCard,
  Globe,
  House,
  Link,
  type LucideIcon,
  Megaphone,
  MessageCircle,
  MessagesSquare,
  Palette,
  Percent,
  Scale,
  ShoppingBag,
  ShoppingCart,
  Smartphone,
  Star,
  Store,
  Truck,
} from 'lucide-react'

export const storefrontPolicyKinds = [
  { key: 'privacy_policy', label: 'Privacidade' },
  { key: 'cookie_policy', label: 'Cookies' },
  { key: 'terms_policy', label: 'Termos de uso' },
  { key: 'delivery_policy', label: 'Entrega e retirada' },
  { key: 'payment_policy', label: 'Pagamentos' },
  { key: 'refund_policy', label: 'Trocas e devoluções' },
] as const

export const customFieldTypeLabels = {
  text: 'Texto curto',
  textarea: 'Texto longo',
  select: 'Lista de opções',
  checkbox: 'Marcar uma opção',
  date: 'Data',
  number: 'Número',
} as const

type StudioSection = {
  key: string
  label: string
  hint: string
  Icon: LucideIcon
  /** Only for a store of this kind: one that delivers, one that sells online, or either of them. */
  kind?: 'delivery' | 'online' | 'checkout'
}

/** The areas of the online shop's editor. */
export const storefrontStudioSections = [
  { key: 'overview', label: 'Comece aqui', hint: 'Publicação e próximos passos', Icon: House },
  { key: 'identity', label: 'Dados da loja', hint: 'Nome, endereço e contato', Icon: Store },
  { key: 'models', label: 'Modelos e aparência', hint: 'Logo, capa, cores e prévia', Icon: Palette },
  { key: 'promotions', label: 'Promoções e cupom', hint: 'Campanhas e descontos da loja', Icon: Percent },
  { key: 'hours', label: 'Atendimento', hint: 'Horários e recebimento', Icon: Clock },
  { key: 'social', label: 'Redes sociais', hint: 'Seus canais de contato', Icon: Link },
  { key: 'policies', label: 'Políticas da loja', hint: 'Termos e privacidade', Icon: Scale },
  { key: 'whatsapp', label: 'Conectar WhatsApp', hint: 'Número e conexão da empresa', Icon: Smartphone },
  { key: 'messages', label: 'Mensagens e avisos', hint: 'Modelos e lembretes', Icon: MessageCircle },
  { key: 'delivery', label: 'Entregas', hint: 'Área atendida, taxas e motoboys', Icon: Truck, kind: 'delivery' },
  { key: 'shipping', label: 'Fretes e CEPs', hint: 'Transportadoras e motoboys', Icon: Truck, kind: 'online' },
  {
    key: 'checkout',
    label: 'Checkout e campos',
    hint: 'Cupom no carrinho e perguntas',
    Icon: ShoppingCart,
    kind: 'checkout',
  },
  {
    key: 'payments',
    label: 'Pagamentos',
    hint: 'Online, na retirada ou na entrega',
    Icon: CreditCard,
    kind: 'checkout',
  },
  { key: 'orders', label: 'Pedidos', hint: 'Acompanhar os pedidos da loja', Icon: ShoppingBag, kind: 'checkout' },
  {
    key: 'inquiries',
    label: 'Conversas do catálogo',
    hint: 'Solicitações recebidas e atendimento',
    Icon: MessagesSquare,
  },
  { key: 'reviews', label: 'Avaliações', hint: 'Fotos e opiniões dos clientes', Icon: Star },
  { key: 'domain', label: 'Domínio da loja', hint: 'Seu endereço .com.br', Icon: Globe, kind: 'online' },
  {
    key: 'marketing',
    label: 'Google e campanhas',
    hint: 'Shopping, tags e conversões',
    Icon: Megaphone,
    kind: 'online',
  },
] as const satisfies readonly StudioSection[]

export type StoreSection = (typeof storefrontStudioSections)[number]['key']

export const isVideoUrl = (url: unknown): boolean => /\.(mp4|webm)(?:[?#]|$)/i.test(String(url ?? ''))

export { safeHttpUrl } from '../../../../common/web-address'
