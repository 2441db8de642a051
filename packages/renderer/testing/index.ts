export { expectAccessible } from './accessibility.ts';
export { answerApi } from './api.ts';
export { holdTime } from './holdTime.ts';
export { untilStill } from './untilStill.ts';
