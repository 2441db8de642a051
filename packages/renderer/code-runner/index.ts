export { findCliTemplate } from './commands/cliCommandTemplates.ts';
export { LazyAwsCliTerminalDialog } from './terminal/LazyAwsCliTerminalDialog.tsx';
