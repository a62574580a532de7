const ATTEMPTS = 4;
const PAUSE_MS = 100;

/**
 * Of two changes that wait for each other, the database undoes one whole. Nothing of it is stored, so it is sent again,
 * after pauses of different length, or the same two would meet again.
 */
export async function fetchPastDeadlocks(...request: Parameters<typeof fetch>): Promise<Response> {
  for (let attempt = 1; ; attempt++) {
    const reply = await fetch(...request);
    if (reply.status < 500 || attempt === ATTEMPTS) return reply;
    const { code } = await reply
      .clone()
      .json()
      .catch(() => ({}));
    if (code !== '40P01') return reply;
    await new Promise(resolve => setTimeout(resolve, PAUSE_MS * attempt * (1 + Math.random())));
  }
}
