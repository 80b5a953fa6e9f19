/** The vehicle that a proposal is for, as it is stored and shown. */
export type QuoteVehicle = {
  vehicle_type: string
  make: string
  model: string
  version: string
  year: string
  engine: string
  fuel: string
  plate: string
  vin: string
  mileage: number
  notes: string
  description: string
  /** All that is known of the model in one line. */
  label: string
}

/** What a quote's record holds besides the quote itself. Null where there is nothing to say. */
export type QuoteExtras = {
  vehicle_context: QuoteVehicle | null
  vehicleContext: QuoteVehicle | null
}
