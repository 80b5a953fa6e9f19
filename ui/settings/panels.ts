import type { ComponentType } from 'react'
import { PaymentMethodsSettings } from '../payments/methods/PaymentMethodsSettings'
import { PaymentProvidersSettings } from '../payments/providers/PaymentProvidersSettings'
import { TefSettings } from '../payments/tef/TefSettings'
import { KitchenPrinterSettings } from '../printing/kitchen/KitchenPrinterSettings'
import { CacheMaintenanceSettings } from './cache/CacheMaintenanceSettings'
import { DataCleanupPanel } from './cleanup/DataCleanupPanel'
import { CloudSyncSettingsSection } from './sync/CloudSyncSettingsSection'

/**
 * Panels that other parts of the program bring. They keep and save their own values. An area without any panel is not
 * offered.
 */
export const paymentPanels: readonly ComponentType[] = [PaymentProvidersSettings, TefSettings, PaymentMethodsSettings]
export const operationPanels: readonly ComponentType[] = [CloudSyncSettingsSection, KitchenPrinterSettings]
export const dataPanels: readonly ComponentType[] = [DataCleanupPanel]
export const systemPanels: readonly ComponentType[] = [CacheMaintenanceSettings]
