import type { ComponentType } from 'react'
import { CacheMaintenanceSettings } from './cache/CacheMaintenanceSettings'
import { DataCleanupPanel } from './cleanup/DataCleanupPanel'

/**
 * Panels that other parts of the program bring. They keep and save their own values. An area without any panel is not
 * offered.
 */
export const paymentPanels: readonly ComponentType[] = []
export const operationPanels: readonly ComponentType[] = []
export const dataPanels: readonly ComponentType[] = [DataCleanupPanel]
export const systemPanels: readonly ComponentType[] = [CacheMaintenanceSettings]

/** Printer, scale, drawer and scanner of this computer. */
export const EquipmentScreen = undefined as ComponentType | undefined
