export { OrderStatisticsPage } from './order-statistics-page'
export { PaymentHistoriesPage } from './payment-histories-page'
