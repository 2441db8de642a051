/** How a function has answered that was called for a test. */
export interface InvocationResult {
  success: boolean;
  statusCode?: number | undefined;
  functionError?: string | undefined;
  /** Its answer: what was in the JSON, or else the text; null for none. */
  result: unknown;
  /** The end of its log. */
  logs: string;
  executedVersion?: string | undefined;
  error?: string;
}
