import { readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The Python that plays AWS has the AWS SDK installed: it may have been set up for the tests alone. */
export function pythonWithBoto3({ CORVANE_MOTO_SERVER, PATH = '' } = process.env): string {
  const places = PATH.split(delimiter).map((folder) => join(folder, 'moto_server'));
  for (const server of [CORVANE_MOTO_SERVER ?? '', ...places]) {
    try {
      return /^#!(\S*python\S*)$/m.exec(readFileSync(server, 'utf8').slice(0, 200))?.[1] ?? 'python3';
    } catch {
      // It is not there.
    }
  }
  return 'python3';
}
