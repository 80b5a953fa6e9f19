import { computer } from '../kinds'

/** Cash drawer and scale of this computer. */
export const equipmentSettings = {
  drawer_enabled: computer.off,
  drawer_auto_cash: computer.on,
  drawer_method: computer.choice('windows_share', 'network'),
  drawer_host: computer.text(''),
  drawer_port: computer.number(9100, 1, 65_535),
  drawer_share: computer.text(''),
  /** The connector's pin that opens the drawer. */
  drawer_pulse_pin: computer.choice('0', '1'),

  scale_enabled: computer.off,
  scale_mode: computer.choice('barcode', 'serial', 'manual'),
  scale_auto_add: computer.on,
  scale_label_auto_detect: computer.on,
  scale_prefix: computer.text('2'),
  scale_barcode_length: computer.number(13, 6, 30),
  scale_product_digits: computer.number(5, 1),
  scale_value_digits: computer.number(5, 1),
  /** What labels say: as their samples taught it, until somebody chooses one of the other two. */
  scale_value_type: computer.choice('weight', 'price', 'only_weight'),
  scale_decimals: computer.number(3, 0, 6),
  scale_serial_port: computer.text(''),
  scale_serial_number: computer.text(''),
  scale_serial_vendor_id: computer.text(''),
  scale_serial_product_id: computer.text(''),
  scale_serial_profile: computer.text('generic'),
  scale_serial_baud: computer.number(9600, 300),
  scale_serial_data_bits: computer.choice('8', '7', '6', '5'),
  scale_serial_stop_bits: computer.choice('1', '2'),
  scale_serial_parity: computer.choice('none', 'even', 'odd', 'mark', 'space'),
  scale_serial_read_mode: computer.choice('continuous', 'polling'),
  scale_serial_command_hex: computer.text(''),
  scale_serial_poll_ms: computer.number(500, 150, 5000),
  scale_serial_integer_decimals: computer.number(3, 0, 6),
  scale_stable_reads: computer.number(3, 1, 12),
  scale_stable_tolerance: computer.number(0.002, 0.0001, 1, 4),
}
