// A reporter that ends the run with one line over all projects, and names what passed only when tried again.
export default class ClosingLine {
  onTestRunEnd(modules, errors) {
    const count = { passed: 0, failed: errors.length, skipped: 0 };
    for (const module of modules) {
      let tests = 0;
      for (const test of module.children.allTests()) {
        tests++;
        const { state } = test.result();
        count[state === 'passed' || state === 'failed' ? state : 'skipped']++;
        if (test.diagnostic()?.flaky) console.log(`FLAKY: ${module.relativeModuleId} > ${test.fullName}`);
      }
      if (module.state() === 'failed' && (tests === 0 || module.errors().length > 0)) count.failed++;
    }
    const skipped = count.skipped ? `, ${count.skipped} skipped` : '';
    process.on('exit', () => console.log(`${count.passed} passed, ${count.failed} failed${skipped}`));
  }
}
