import { useScreenOpen, useShell } from '../../shell/layout/shell'

/** An order by phone begins where one sells, and nobody would look for it there. */
export function PhoneOrderHint() {
  const { gas, autoparts, posPath } = useShell('vertical').vertical
  const route = gas ? '/entregas-gas' : posPath
  const open = useScreenOpen(route)
  // Parts are sold over the counter alone.
  if (autoparts) return null
  return (
    <>
      <p>
        {gas
          ? 'Um pedido por telefone começa em “Depósito de gás”.'
          : 'Um pedido por telefone começa na frente de caixa: escolha os produtos e, ao receber, abra “Pedido”. Ele está ali quando “Usar cozinha / produção” está ligado em Configurações.'}
      </p>
      {open && (
        <a className="btn" href={`#${route}`}>
          {gas ? 'Abrir Depósito de gás' : 'Abrir frente de caixa'}
        </a>
      )}
    </>
  )
}
