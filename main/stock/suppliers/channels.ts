import { searchSupplierPicker } from './picker'

export const supplierChannels = {
  'suppliers:picker-search': searchSupplierPicker,
}
