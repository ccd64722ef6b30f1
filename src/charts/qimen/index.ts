/** The door of the Qi Men Dun Jia chart view. */
export { QiMenOfBazi, QiMenWidget } from './qimen-widget'
