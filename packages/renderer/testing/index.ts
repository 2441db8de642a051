export { expectAccessible } from './accessibility.ts';
export { answerApi } from './api.ts';
export { editPolicy, unsavedEdits } from './editPolicy.ts';
export { listedFile, readOnlyProfile } from './fixtures.ts';
export { holdTime } from './holdTime.ts';
export { inWindow, review } from './inWindow.tsx';
export { switchProfile } from './switchProfile.ts';
export { untilStill } from './untilStill.ts';
