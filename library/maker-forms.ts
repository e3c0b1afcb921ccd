import { join } from 'node:path';
import type { FastifyInstance } from 'fastify';
import { appendLine } from './append-line';

/** What each form of the apps asks, in the order in which it comes. */
const forms = {
  help: ['name', 'email', 'message', 'platform', 'version', 'language', 'environment'],
  beta: ['email', 'platform', 'version', 'language', 'environment'],
};
const longest = 100_000; // bytes

/** Keeps what users write to the maker, a line of JSON each: requests for help in "help.jsonl", for the beta in "beta.jsonl". */
export function serveMakerForms(app: FastifyInstance, data: string): void {
  app.addContentTypeParser(
    'application/x-www-form-urlencoded',
    { parseAs: 'string', bodyLimit: longest },
    (_request, body, done) => done(null, new URLSearchParams(String(body))),
  );
  for (const [form, fields] of Object.entries(forms)) {
    app.post(`/ext/readeronline/${form}`, async ({ body }, reply) => {
      if (!(body instanceof URLSearchParams) || !body.get('email')) return reply.code(400).send('Not this form');
      const values = fields.map((field) => [field, body.get(field) ?? '']);
      const entry = { received: new Date().toISOString(), ...Object.fromEntries(values) };
      await appendLine(join(data, `${form}.jsonl`), JSON.stringify(entry));
      return reply.send('');
    });
  }
}
