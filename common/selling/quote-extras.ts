/** The vehicle that a proposal is for, as it is stored and shown. */
export type QuoteVehicle = {
  /** Its row of the vehicle catalog, where it was chosen there. */
  vehicle_id: number | null
  vehicle_type: string
  make: string
  model: string
  version: string
  /** 0 where nobody said it. */
  year: number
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
