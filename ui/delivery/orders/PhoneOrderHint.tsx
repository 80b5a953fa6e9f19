import { useScreenOpen, useShell } from '../../shell/layout/shell'

/** An order by phone begins where one sells, and nobody would look for it there. */
export function PhoneOrderHint() {
  const { gas, autoparts, posPath } = useShell('vertical').vertical
  const route = gas ? '/entregas-gas' : posPath
  const open = useScreenOpen(route)
  const settings = useScreenOpen('/configuracoes')
  // Parts are sold over the counter alone.
  if (autoparts) return null
  return (
    <>
      <p>
        {gas
          ? 'Um pedido por telefone começa em “Depósito de gás”.'
          : 'Um pedido por telefone começa na frente de caixa: escolha os produtos e, ao receber, toque em “Pedido”, “Entrega” e “Pagar na entrega”. Isso aparece com “Usar cozinha / produção” ligado em Configurações › Operação e o catálogo criado em “Catálogo e WhatsApp”.'}
      </p>
      <p className="tools">
        {open && (
          <a className="btn" href={`#${route}`}>
            {gas ? 'Abrir Depósito de gás' : 'Abrir frente de caixa'}
          </a>
        )}
        {settings && !gas && (
          <a className="btn" href="#/configuracoes?section=operation">
            Abrir Configurações
          </a>
        )}
      </p>
    </>
  )
}
