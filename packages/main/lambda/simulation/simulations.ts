import { join } from 'node:path';
import type { SimulationResult } from '@corvane/bridge/lambda/simulation.ts';
import { buildFolder } from '../../buildFolder.ts';
import { findBubblewrap, handlerNode, handlerPython } from '../../code-runner/index.ts';
import { projectFiles } from './journalRecord.ts';
import { runSimulation, type SimulationInput } from './runSimulation.ts';

/** Runs a handler in CommonJS once, with stand-ins for AWS. Of the user's files it reaches only its own. */
export function runIsolatedNodeSimulation(
  { javascript, ...input }: SimulationInput & { javascript: string },
  findWall = findBubblewrap,
): Promise<SimulationResult> {
  return runSimulation(javascript, input, {
    folderName: 'mirelo-lambda-sim-',
    handlerFile: 'handler.cjs',
    environment: { NODE_ENV: 'test' },
    interpreter: 'Node.js',
    label: 'Simulation process',
    patience: 500,
    prepare: (folder, timeLimit) =>
      handlerNode(join(buildFolder, 'simulation.cjs'), [folder, String(timeLimit)], folder, findWall),
  });
}

/**
 * The same for a handler in Python. Without bubblewrap, only Python itself keeps it from the user's files, which a library in C
 * gets around, and "/tmp" is that of the computer.
 */
export function runIsolatedPythonSimulation(
  { python, ...input }: SimulationInput & { python: string },
  interpreter: string,
  findWall = findBubblewrap,
): Promise<SimulationResult> {
  const runner = join(import.meta.dirname, 'python');
  return runSimulation(python, input, {
    folderName: 'mirelo-lambda-py-sim-',
    handlerFile: 'handler.py',
    environment: {},
    interpreter: 'Python',
    label: 'Python simulation',
    patience: 0,
    prepare: (folder) => {
      const temporary = join(folder, projectFiles.temporary);
      const folders = { folder, temporary, readable: [runner] };
      return handlerPython(interpreter, [join(runner, 'run_handler.py'), folder], folders, findWall);
    },
  });
}
