const ON_THE_WAY = 4;

/**
 * Answers in the order in which they were asked for, with the next ones on their way: one after another, requests on a
 * slow line mostly wait. `ask` answers null when there is nothing more to ask for.
 */
export async function* askAhead<Answer>(
  ask: (turn: number) => PromiseLike<Answer> | null,
): AsyncGenerator<Answer> {
  const asked: Promise<Answer>[] = [];
  for (let turn = 0; ; ) {
    while (asked.length < ON_THE_WAY) {
      const next = ask(turn);
      if (!next) break;
      const answer = Promise.resolve(next);
      // Its failure is met in its own turn.
      answer.catch(() => undefined);
      asked.push(answer);
      turn += 1;
    }
    const first = asked.shift();
    if (!first) return;
    yield await first;
  }
}
