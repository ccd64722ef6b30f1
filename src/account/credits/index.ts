/** The door of the credits: buying them, and what has become of them. */
export { FreeStatisticsPage } from './free-statistics-page'
export { OpenOrders } from './open-orders'
export { PaymentHistoryScreen } from './payment-history-screen'
export { PaymentScreen } from './payment-screen'
export { QuotaUsageDetailScreen, QuotaUsageStatisticsScreen } from './usage-screens'
