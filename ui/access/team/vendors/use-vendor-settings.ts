/*
 * Holds the vendor settings for the screen, reads them on mount and saves changes. A change shows
 * at once and is then sent; a failure puts the earlier values back and reads the stored ones
 * again.
 */
import { useCallback, useEffect, useState } from 'react'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { firePageEvent } from '../../../shell/page-events'
import { readSettings } from '../../../shell/settings/read-settings'

/**
 * Serves as starting values, as fallback for missing keys and as the list of keys to read, so a
 * new setting is added here.
 */
const unset = { vendors_enabled: '0', vendors_ask_cart: '0', vendors_default_commission: '0' }
type VendorSettingValues = typeof unset

/** This computer's rules for crediting sales. */
export function useVendorSettings() {
  const [values, setValues] = useState(unset)

  const reload = useCallback(async () => {
    // A failed read is silent and leaves the values as they are.
    const stored = await readSettings().catch(() => null)
    if (!stored) return
    const keys = Object.keys(unset) as (keyof typeof unset)[]
    const read = keys.map(key => [key, stored[key] ?? unset[key]])
    setValues(Object.fromEntries(read) as VendorSettingValues)
  }, [])
  useEffect(() => {
    reload()
  }, [reload])

  async function save(change: Partial<VendorSettingValues>) {
    setValues(now => ({ ...now, ...change }))
    try {
      // The others may not have been read yet: they are not sent along.
      await rendererApi.invoke('settings:save', change)
      firePageEvent('quorvo:settings-changed')
      notify('Configuração de vendedores salva.')
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível salvar a configuração.'), 'error')
      // The switches show what is stored, not what was wished.
      setValues(values)
      // Comes after the rollback, which remains in place if this read fails too.
      reload()
    }
  }

  return { values, save, reload }
}

export type VendorSettingsState = ReturnType<typeof useVendorSettings>
