export { expectAccessible } from './accessibility.ts';
export { answerApi } from './api.ts';
export { choose } from './choose.ts';
export { editPolicy, unsavedEdits } from './editPolicy.ts';
export { listedFile, readOnlyProfile, savedAccount } from './fixtures.ts';
export { holdTime } from './holdTime.ts';
export { inWindow, review } from './inWindow.tsx';
export { switchProfile } from './switchProfile.ts';
export { untilStill } from './untilStill.ts';
