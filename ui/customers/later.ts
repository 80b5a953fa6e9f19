/* What a line of business adds to the customer's record. */
export { CustomerVehiclesTab } from '../../modules/autoparts/ui/garage/CustomerVehiclesTab'
export { CustomerPetsTab } from '../../modules/petshop/ui/customer/CustomerPetsTab'
