-- Row changes for listening browsers. A hosted project reads them from its replication stream; here triggers keep
-- them in a queue for the server, and only for tables that somebody listens to: this process holds the database's
-- one session, so its own LISTEN tells.
create schema if not exists realtime;

create unlogged table if not exists realtime.changes (
  id bigint generated always as identity primary key,
  "table" text not null,
  type text not null,
  record jsonb,
  old_record jsonb,
  commit_timestamp timestamptz not null default now()
);

create or replace function realtime.keep_change() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  channel constant text := 'changes_' || tg_table_name;
begin
  if channel in (select pg_catalog.pg_listening_channels()) then
    insert into realtime.changes ("table", type, record, old_record)
    values (tg_table_name, tg_op, to_jsonb(new), to_jsonb(old));
    perform pg_catalog.pg_notify(channel, '');
  end if;
  return null;
end $$;

do $$
declare
  published record;
begin
  for published in select tablename from pg_publication_tables where pubname = 'supabase_realtime' loop
    execute format('create or replace trigger keep_change after insert or update or delete on public.%I
      for each row execute function realtime.keep_change()', published.tablename);
  end loop;
end $$;
