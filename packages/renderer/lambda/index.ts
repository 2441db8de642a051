export { LambdaBuilderGuard } from './wizard/LambdaBuilderGuard.tsx';
export type { HandlerTemplate } from './wizard/useLambdaBuilder.ts';
