/*
 * Replays the migration folder as a role without superuser rights and compares the outcome with
 * the database that openDatabase delivers. The list of public relations with their row security
 * flags is taken first, then the schemas are dropped and rebuilt by the migrations, and both lists
 * must be equal.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { openDatabase } from '../backend/database.ts';

const folder = `${import.meta.dirname}/migrations`;

it('applies to a hosted project, whose operator is no superuser', async () => {
  const { pg, close } = await openDatabase();
  const tables = async () =>
    (
      await pg.query(
        "select relname, relrowsecurity from pg_class where relnamespace = 'public'::regnamespace order by 1",
      )
    ).rows;
  const before = await tables();
  await pg.exec(`
    drop schema public, akses, layanan cascade;
    truncate storage.buckets cascade;
    create role operator createrole bypassrls;
    create role storage_admin;
    alter table storage.objects owner to storage_admin;
    alter table storage.buckets owner to storage_admin;
    grant storage_admin to operator;
    create schema public authorization operator;
    grant usage on schema auth, storage, extensions to operator;
    grant select, update on auth.users to operator;
    do $$ begin execute format('grant create on database %I to operator', current_database()); end $$;
    alter publication supabase_realtime owner to operator;
    set role operator`);
  // Sorting by name fixes the order of the migrations. Each runs in its own transaction, so a
  // failing one leaves nothing half applied.
  for (const file of readdirSync(folder).sort()) {
    await pg.transaction(tx => tx.exec(readFileSync(`${folder}/${file}`, 'utf8')));
  }
  expect(await tables()).toEqual(before);
  await close();
});
