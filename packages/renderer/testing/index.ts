export { expectAccessible } from './accessibility.ts';
export { answerApi } from './api.ts';
export { untilStill } from './untilStill.ts';
