/*
 * Holds the state of a diagnosis for the component that uses it. `run` catches a failure and turns
 * it into `problem`, so callers need no catch of their own.
 */
import type { AuthDiagnosis, DiagnosisRequest } from '@corvane/bridge/sign-in/authDoctor.ts';
import { useState } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';

/** Runs diagnoses. The last result stays until there is another, or until it is cleared. */
export function useDiagnosis() {
  const [running, setRunning] = useState(false);
  const [result, setResult] = useState<AuthDiagnosis>();
  const [problem, setProblem] = useState('');

  const run = async (request: DiagnosisRequest) => {
    setRunning(true);
    setProblem('');
    try {
      // Replaced only on success, so a failed run leaves the earlier result in place.
      setResult((await answerOf(api.authDoctorRun(request))).result);
    } catch (error) {
      setProblem(messageOf(error, 'Auth Doctor could not run.'));
    } finally {
      setRunning(false);
    }
  };

  return { running, result, problem, run, clear: () => setResult(undefined) };
}
