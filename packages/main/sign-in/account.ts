/** How the user's account with the makers of the program stands. */
export interface AccountAuthStatus {
  /** Whether this build has an account service to sign in to. */
  available: boolean;
  authenticated: boolean;
  email?: string;
}

/** No build has an account service yet. */
export function getAccountAuthStatus(): AccountAuthStatus {
  return { available: false, authenticated: false };
}
