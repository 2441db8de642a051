/** A user's sign-in to the account service. Whoever signs in again gets another one. */
export interface AccountSession {
  readonly email: string;
  /** What lets requests in, as it stands. Ends at `expiresAt`, in milliseconds since 1970. */
  getToken(): { accessToken: string; expiresAt: number };
  /** Gets another token. Answers whether the service has given one: when not, the sign-in is over. */
  renew(): Promise<boolean>;
}
