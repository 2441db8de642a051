import { spawnSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Notes how a build was called, and what it knew of AWS. */
const noteCall = '{ echo "$(basename "$0") $*"; env | grep ^AWS_; } > build.txt';

/** Takes the script out of a source's lines that begin with `//sh `. */
const takeScript = "sed -n 's|^ *//sh ||p'";

/** What compiles without the packages that a build would fetch first, and what takes its place where that is missing. */
const compilers = {
  go: {
    compiler: 'go',
    compile: 'GO111MODULE=off "$REAL" build -o runner main.go',
    standIn: `${takeScript} main.go > runner; chmod +x runner`,
  },
  cargo: {
    compiler: 'rustc',
    compile: 'mkdir -p target/debug; "$REAL" -o target/debug/mirelo-runner src/main.rs',
    standIn: `mkdir -p target/debug; ${takeScript} src/main.rs > target/debug/mirelo-runner; chmod +x target/debug/mirelo-runner`,
  },
  mvn: {
    compiler: 'javac',
    compile: 'mkdir -p target/classes; "$REAL" -d target/classes src/main/java/*.java',
    standIn: `mkdir -p target/classes; for file in src/main/java/*; do ${takeScript} "$file" > "target/classes/$(basename "$file" .java)"; done`,
  },
};

/** Programs that print how they were built, and what they know. The last line is for where no compiler is installed. */
const script = '//sh cat build.txt; echo "$AWS_REGION $AWS_EC2_METADATA_DISABLED $AWS_SECRET_ACCESS_KEY"';
export const samplePrograms = {
  go: `package main
import ("fmt"; "os")
func main() {
  notes, _ := os.ReadFile("build.txt")
  fmt.Print(string(notes))
  fmt.Println(os.Getenv("AWS_REGION"), os.Getenv("AWS_EC2_METADATA_DISABLED"), os.Getenv("AWS_SECRET_ACCESS_KEY"))
}
${script}`,
  rust: `use std::{env::var, fs::read_to_string};
fn main() {
  print!("{}", read_to_string("build.txt").unwrap());
  println!("{} {} {}", var("AWS_REGION").unwrap(), var("AWS_EC2_METADATA_DISABLED").unwrap(), var("AWS_SECRET_ACCESS_KEY").unwrap());
}
${script}`,
  java: `import java.nio.file.*;
public class ListObjects {
  public static void main(String[] args) throws Exception {
    System.out.print(Files.readString(Path.of("build.txt")));
    System.out.println(String.join(" ", System.getenv("AWS_REGION"), System.getenv("AWS_EC2_METADATA_DISABLED"), System.getenv("AWS_SECRET_ACCESS_KEY")));
  }
}
${script}`,
  csharp: script,
};

/** Puts `go`, `cargo`, `mvn` and `dotnet` into a folder for the search path. They compile without a network where they can. */
export function installToolchains(folder: string): void {
  const install = (name: string, script: string) =>
    writeFileSync(join(folder, name), `#!/bin/sh\nset -e\n${script}\n`, { mode: 0o755 });
  for (const [name, { compiler, compile, standIn }] of Object.entries(compilers)) {
    const real = find(compiler);
    install(name, `${noteCall} || true\n${real ? `REAL='${real}'\n${compile}` : standIn}`);
  }
  if (!find('javac')) install('java', 'for name; do :; done; exec sh "target/classes/$name"');
  install(
    'dotnet',
    `if [ "$1" != build ]; then exec sh "$1"; fi
${noteCall} || true
mkdir out; ${takeScript} Program.cs > out/OndrithCorvaneRunner.dll`,
  );
}

function find(program: string): string | undefined {
  const { stdout } = spawnSync('sh', ['-c', `command -v ${program}`], { encoding: 'utf8' });
  return stdout.trim() || undefined;
}
