export { expectAccessible } from './accessibility.ts';
export { answerApi } from './api.ts';
