import { rmSync } from 'node:fs';
import { answerQuestions } from '../../threads/answerQuestions.ts';
import { directorySize } from '../cache/scanCache.ts';
import { findEditedFiles, hasFiles, takeInArrived } from './pinFiles.ts';

/** What can be asked about pins, each by its folder. */
export const pinAnswers = {
  findEditedFiles,
  takeInArrived,
  hasFiles,
  measure: directorySize,
  remove: (folder: string) => rmSync(folder, { recursive: true, force: true }),
};

answerQuestions(pinAnswers);
