/** What engine operations answer. */
export interface Outcome {
  ok: boolean;
  error?: string;
}
