/** What the help about the filter offers to try. */
export const filterExpressionExamples: readonly { expression: string; description: string }[] = [
  { expression: '*.log', description: 'Files whose name matches a glob' },
  { expression: 'size > 100MB', description: 'Larger than 100 MB' },
  { expression: 'modified < 30d', description: 'Older than 30 days' },
  { expression: 'modified > 7d AND size > 1MB', description: 'Recent + non-trivial' },
  { expression: 'name:*.json OR name:*.csv', description: 'JSON or CSV' },
  { expression: 'type = folder', description: 'Folders only' },
  { expression: 'class = STANDARD_IA', description: 'By storage class' },
  { expression: 'NOT name:".tmp"', description: 'Exclude tmp files' },
];
