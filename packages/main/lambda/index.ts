export { registerLambda } from './registerLambda.ts';
