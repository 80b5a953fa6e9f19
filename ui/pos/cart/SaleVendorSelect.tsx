import { useEffect, useState } from 'react'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'

type Vendor = Fields & { id: number }

/** Who is credited with the sale. Without a choice it is the vendor that the operator works as. */
export function SaleVendorSelect({
  value,
  onChange,
  vendors,
  operatorKey,
}: {
  value: number | 'none' | ''
  onChange(value: number | 'none' | ''): void
  vendors: readonly Vendor[]
  /** Another operator has another usual vendor. */
  operatorKey: unknown
}) {
  const [usual, setUsual] = useState('')

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again for another operator.
  useEffect(() => {
    let shown = true
    const read = () =>
      rendererApi
        .invoke('team:context')
        .then(({ id, name }) => shown && setUsual(id ? name : ''))
        .catch(() => {})
    read()
    window.addEventListener('quorvo:team-changed', read)
    const stop = rendererApi.on('settings:host-managed-changed', read)
    return () => {
      shown = false
      stop()
      window.removeEventListener('quorvo:team-changed', read)
    }
  }, [operatorKey])

  return (
    <select
      className="input"
      aria-label="Vendedor da venda"
      value={String(value)}
      onChange={event => {
        const chosen = event.target.value
        onChange(chosen === '' || chosen === 'none' ? chosen : Number(chosen))
      }}
    >
      <option value="">{usual ? `Automático: ${usual}` : 'Selecionar vendedor (opcional)'}</option>
      <option value="none">Sem vendedor nesta venda</option>
      {vendors.map(vendor => (
        <option key={vendor.id} value={idOf(vendor.id)}>
          {[vendor.seller_code, vendor.name].map(textOf).filter(Boolean).join(' · ')}
        </option>
      ))}
    </select>
  )
}
