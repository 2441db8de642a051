import { delimiter, join } from 'node:path';
import { cargoManifest, dotnetProject, goModule, mavenProject } from './projects.ts';

export interface ExecutionStep {
  program: string;
  args: string[];
}

/** How the source of a language becomes a running program. */
export interface ExecutionPlan {
  /** What the user has to install for it. */
  label: string;
  /** The content of each file, by its path in the folder of the run. */
  files: Record<string, string>;
  build: ExecutionStep;
  /** Only this step gets the keys. */
  run: ExecutionStep;
}

const ending = process.platform === 'win32' ? '.exe' : '';
/** The leading dot keeps the system from looking for it on the search path. */
const built = (...path: string[]) => `.${join('/', ...path)}${ending}`;

export const executionPlans: Record<string, (code: string) => ExecutionPlan> = {
  go: (code) => ({
    label: 'Go 1.22+ toolchain',
    files: { 'go.mod': goModule, 'main.go': code },
    build: { program: 'go', args: ['build', '-mod=mod', '-o', `runner${ending}`, '.'] },
    run: { program: built('runner'), args: [] },
  }),
  java(code) {
    // Only characters of a name are taken, so that the file stays in the folder.
    const className = /public\s+class\s+([A-Za-z_$][\w$]*)/.exec(code)?.[1] ?? 'Example';
    const classPath = [join('target', 'classes'), join('target', 'dependency', '*')].join(delimiter);
    return {
      label: 'Java 17+ JDK and Maven',
      files: { 'pom.xml': mavenProject, [join('src', 'main', 'java', `${className}.java`)]: code },
      build: {
        program: 'mvn',
        args: [
          '-q',
          '-Dstyle.color=never',
          '-DskipTests',
          'package',
          'dependency:copy-dependencies',
          '-DincludeScope=runtime',
        ],
      },
      run: { program: 'java', args: ['-cp', classPath, className] },
    };
  },
  rust: (code) => ({
    label: 'Rust stable toolchain',
    files: { 'Cargo.toml': cargoManifest, [join('src', 'main.rs')]: code },
    build: { program: 'cargo', args: ['build', '--quiet'] },
    run: { program: built('target', 'debug', 'mirelo-runner'), args: [] },
  }),
  csharp: (code) => ({
    label: '.NET 8 SDK',
    files: { 'OndrithCorvaneRunner.csproj': dotnetProject, 'Program.cs': code },
    build: {
      program: 'dotnet',
      args: ['build', 'OndrithCorvaneRunner.csproj', '--nologo', '--output', 'out'],
    },
    run: { program: 'dotnet', args: [join('out', 'OndrithCorvaneRunner.dll')] },
  }),
};
