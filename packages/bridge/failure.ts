/** The reply to a request that could not be done; the sentence is for the user. */
export interface Failure {
  success: false;
  error: string;
}
