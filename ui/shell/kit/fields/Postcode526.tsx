import { Search } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { type Fields, textOf } from '../../../../common/fields'
import { digitsOf } from '../../../../common/text'
import { rendererApi } from '../../client'
import { errorMessage } from '../../error-message'
import { Button } from '../buttons/Button'
import { Field } from './Field'
import { withFoundAddress, type ZipKey } from './found-address'

export type PostcodeProps<R extends Fields> = {
  /** The record that is being edited. */
  value: R
  /** Receives the whole record, with the postcode or with the address that was found for it. */
  onChange(record: R): void
  /** The record's field that holds the postcode. */
  zipKey?: ZipKey
  disabled?: boolean
}

/** A postcode and what fills in the street, the district and the city behind it. */
export function Postcode526<R extends Fields>({ value, onChange, zipKey = 'zip_code', disabled }: PostcodeProps<R>) {
  const [message, setMessage] = useState('')
  const [busy, setBusy] = useState(false)
  /** Typed and not looked up yet: Enter then asks for its street, and only then. */
  const typed = useRef(false)
  const latest = useRef(value)
  latest.current = value
  const shown = useRef(false)
  useEffect(() => {
    shown.current = true
    return () => {
      shown.current = false
    }
  }, [])

  async function search() {
    const before = latest.current
    const cep = digitsOf(before[zipKey])
    if (cep.length !== 8) return setMessage('Informe os 8 números do CEP.')
    typed.current = false
    setBusy(true)
    setMessage('Buscando endereço…')
    try {
      const found = await rendererApi.invoke('address:postcode', { cep })
      if (!shown.current) return
      const next = withFoundAddress(latest.current, before, found, zipKey)
      if (next) onChange(next)
      setMessage(
        next ? 'Endereço localizado. Confira e informe o número.' : 'CEP ou cliente alterado. Consulte novamente.',
      )
    } catch (failure) {
      setMessage(errorMessage(failure, 'Preencha o endereço manualmente.'))
    } finally {
      setBusy(false)
    }
  }

  return (
    <Field
      label="CEP"
      full
      hint={<span role="status">{message || 'Número, complemento e referência continuam editáveis.'}</span>}
    >
      <span className="input">
        <input
          name={zipKey}
          autoComplete="off"
          inputMode="numeric"
          maxLength={9}
          placeholder="00000-000"
          disabled={disabled}
          value={textOf(value[zipKey])}
          onChange={event => {
            typed.current = true
            setMessage('')
            onChange({ ...value, [zipKey]: event.target.value, dirty: true })
          }}
          onKeyDown={event => {
            if (event.key !== 'Enter' || !typed.current || busy) return
            event.preventDefault()
            search()
          }}
        />
        <Button look="ghost" icon={Search} busy={busy && 'Buscando…'} disabled={disabled} onClick={search}>
          Buscar CEP
        </Button>
      </span>
    </Field>
  )
}
