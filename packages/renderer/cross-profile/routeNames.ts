/** What the ways are called that objects can take. */
export const routeNames = {
  auto: 'Auto-select',
  direct: 'Direct inside AWS',
  relay: 'Secure local relay',
  managed: 'S3 Batch Operations',
};
