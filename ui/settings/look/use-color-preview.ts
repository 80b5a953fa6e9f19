import { useEffect, useRef } from 'react'
import {
  isHexColor,
  normalizeTenantColors,
  type TenantColors,
  tenantColorFields,
} from '../../../common/company/tenant-colors'
import { applyAppearance, applyBrandPalette } from '../../shell/appearance/apply'
import type { Branding } from '../../shell/appearance/branding'

type Colors = Readonly<Partial<TenantColors>>

/**
 * Dresses the whole page in colours that are still being chosen, and gives it back its own afterwards. A colour that is
 * half typed leaves the former one in place.
 */
export function useColorPreview(colors: Colors | null, confirmed: Branding | null): void {
  const shown = useRef<Colors>({})
  const dressed = useRef(false)
  const own = useRef(confirmed)
  own.current = confirmed

  useEffect(() => {
    if (!colors) {
      // Colours that were just saved come behind the answer that they are.
      if (confirmed) applyBrandPalette(confirmed)
      dressed.current = false
      return
    }
    const frame = requestAnimationFrame(() => {
      const next = tenantColorFields.map(({ key }) => [key, isHexColor(colors[key]) ? colors[key] : shown.current[key]])
      shown.current = normalizeTenantColors(Object.fromEntries(next))
      dressed.current = true
      applyAppearance(shown.current)
    })
    return () => cancelAnimationFrame(frame)
  }, [colors, confirmed])

  useEffect(
    () => () => {
      if (dressed.current && own.current) applyBrandPalette(own.current)
    },
    [],
  )
}
