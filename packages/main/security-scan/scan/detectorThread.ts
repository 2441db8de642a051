/*
 * Lets another thread have contents examined here, by way of `answerQuestions`.
 */
import { answerQuestions } from '../../threads/answerQuestions.ts';
import { examineContent } from './examineContent.ts';

export const detectorAnswers = { examineContent };

answerQuestions(detectorAnswers);
