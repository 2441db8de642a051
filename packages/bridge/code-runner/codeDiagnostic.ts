/** What is wrong with a source text, and where. */
export interface CodeDiagnostic {
  /** From 1, as the column. */
  line: number;
  column: number;
  message: string;
  severity: 'error' | 'warning';
}
