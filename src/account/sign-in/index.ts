/** The door of the pages on which a user signs in, signs up or sets a new password. */
export { RetrievePasswordScreen } from './retrieve-password-screen'
export { SignInScreen } from './sign-in-screen'
export { SignupScreen } from './signup-screen'
