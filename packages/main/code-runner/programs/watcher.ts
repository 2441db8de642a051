import { removeAtOnce } from '../runFolder.ts';
import { RunProcesses } from './runProcesses.ts';

// Runs beside a program, whose number and mark it is told. Its input ends when the process that has started both is gone:
// then nobody else is left to end the program.
process.stdin.setEncoding('utf8').once('data', (order: string) => {
  const { pid, mark } = JSON.parse(order);
  const processes = new RunProcesses({ pid, exitCode: null, signalCode: null }, mark);
  process.stdin.once('end', () => {
    processes.endAtOnce();
    if (mark.folder) removeAtOnce(mark.folder);
  });
});
