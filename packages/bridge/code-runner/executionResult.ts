/** How a run of the user's code has ended. */
export interface ExecutionResult {
  success: boolean;
  output?: string | undefined;
  error?: string | undefined;
  /** In milliseconds. */
  executionTime?: number | undefined;
}
