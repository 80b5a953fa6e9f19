import { computer } from '../kinds'

export const paymentRecords = {
  /**
   * How the company receives PIX: this computer's copy of what the cloud holds for all registers. It comes from there alone: by
   * way of the Host an older one would come back.
   */
  pix_preferred_mode: computer.choice('none', 'mercado_pago', 'pagbank', 'stone', 'manual'),
  pix_manual_key: computer.text(),
  pix_manual_key_type: computer.text('random'),
  pix_manual_merchant: computer.text('QUORVO'),
  pix_manual_city: computer.text('SAO PAULO'),
  pix_version: computer.text(),
  pix_manual_cached_at: computer.moment(),
  /** When the owner decided here what the cloud has not heard yet. */
  pix_key_unsent: computer.text(),
  pix_mode_unsent: computer.text(),
  /** What the cloud last said of each way. The providers' own credentials lie there. */
  pix_manual_configured_cache: computer.text(),
  pix_mp_connected_cache: computer.text(),
  pix_pagbank_connected_cache: computer.text(),
  pix_stone_connected_cache: computer.text(),
  point_configured_cache: computer.text(),
  mp_terminal_id: computer.text(''),

  /** The card terminal at this computer, and the program that speaks to it. */
  tef_enabled: computer.off,
  tef_provider: computer.choice('sitef', 'paygo', 'linx', 'other'),
  tef_bridge_path: computer.text(''),
  tef_store_code: computer.text(''),
  tef_terminal_code: computer.text(''),
  tef_server_address: computer.text(''),
  tef_pinpad_port: computer.text('0'),
  tef_environment: computer.choice('homologation', 'production'),
  /** Without a row the provider decides. */
  tef_two_phase_enabled: computer.text(),
  tef_acquiring_provider: computer.text(''),
  tef_receiving_account_label: computer.text(''),
  tef_pix_enabled: computer.on,
  tef_debit_enabled: computer.on,
  tef_credit_enabled: computer.on,
  tef_timeout_seconds: computer.number(120, 30, 300),
}
