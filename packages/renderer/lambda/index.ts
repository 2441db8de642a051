export { LambdaBuilderDialog } from './wizard/LambdaBuilderDialog.tsx';
export type { HandlerTemplate } from './wizard/useLambdaBuilder.ts';
