/** The door of the credits: buying them, and what has become of them. */
export { OpenOrders } from './open-orders'
export { PaymentScreen } from './payment-screen'
