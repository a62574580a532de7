// Written by `npm run types` from the migrations.
import type { SubjectKey } from '../lib/subjects';

/**
 * Mirrors what JSON can hold, so a Date, Map or function does not fit and has to be turned into a
 * string, number or plain object first. Object values may be undefined because JSON.stringify
 * drops such keys; array items may not, since there undefined would turn into null. Null is
 * already a member, so the compiler sees `Json | null` and `Json` as the same type further down.
 * Reading a field needs narrowing: check for null, then for an array, then for an object.
 */
export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[];

/**
 * Exists at compile time and checks nothing at run time: a row that differs from these shapes
 * still arrives, just wrongly typed. Given to the Supabase client as its type argument, it makes
 * table names, column names, filters and function arguments checkable. The keys are looked up by
 * name, so renaming one here without the database changing turns a compile error into a failing
 * request.
 */
export type Database = {
  /**
   * Names the Postgres schema. The Supabase client uses `public` when no other schema is chosen,
   * and the function results further down look up their row types through this same key.
   */
  public: {
    /**
     * Each entry has the same four parts. Row is what a select returns, Insert what a new row
     * takes, Update what a change may carry, and Relationships the foreign keys that an embedded
     * select can follow. A column that is non-null in Row but optional in Insert is filled in by
     * the database when left out; one that is `| null` in Row has to be handled as null by each
     * reader.
     */
    Tables: {
      /**
       * The subject is held twice here: `mapel` as written, and `kunci_mapel` as a SubjectKey that
       * can only be read. Group or compare by the key, and show the text.
       */
      absensi: {
        Row: {
          created_at: string;
          /**
           * Found in Row but in neither Insert nor Update, as `huruf` and `kunci_mapel` are.
           * Copying a whole read row back into a write would therefore carry three fields the
           * write types do not name; pick out the writable ones instead.
           */
          hari: string;
          huruf: string;
          id: string;
          id_sekolah: string;
          /**
           * Text here, while `jam_ke` in jadwal_master and jurnal_piket is a number. Convert
           * before comparing the two, since "3" === 3 is false in TypeScript code.
           */
          jam: string | null;
          kelas: string | null;
          /**
           * The one subject column with a narrower type than string. It may be null, so a lookup
           * by key needs a branch for rows that have none.
           */
          kunci_mapel: SubjectKey | null;
          mapel: string | null;
          nama: string | null;
          nis: string | null;
          semester: string | null;
          status: string | null;
          tahun_ajaran: string | null;
          /**
           * Dates and timestamps alike are plain strings in these types, so the compiler does not
           * notice when `tanggal` and `created_at` are swapped. A Date, such as the one serverTime
           * returns, has to be made into a string before it goes into either.
           */
          tanggal: string;
          updated_at: string;
        };
        /**
         * Just `id_sekolah` and `tanggal` are demanded. A row without `nis`, `kelas` or `status`
         * passes the compiler and is stored with nulls, so code that needs those has to check them
         * before writing.
         */
        Insert: {
          created_at?: string;
          id?: string;
          id_sekolah: string;
          jam?: string | null;
          kelas?: string | null;
          mapel?: string | null;
          nama?: string | null;
          nis?: string | null;
          semester?: string | null;
          status?: string | null;
          tahun_ajaran?: string | null;
          tanggal: string;
          /**
           * Optional because the database supplies a value on insert. A Postgres column default is
           * not applied again on update, so a change that should count as newer has to send its
           * own value unless a trigger sets it, which these types cannot show.
           */
          updated_at?: string;
        };
        /**
         * With every field optional, even an empty object type-checks. A key left out keeps the
         * stored value, while an explicit null clears the column, so `{ kelas: null }` and `{}`
         * are two different requests.
         */
        Update: {
          created_at?: string;
          /**
           * Giving an id here would change the id of the rows being updated. Which rows those are
           * is decided by the filters on the query, not by this field.
           */
          id?: string;
          id_sekolah?: string;
          jam?: string | null;
          kelas?: string | null;
          mapel?: string | null;
          nama?: string | null;
          nis?: string | null;
          semester?: string | null;
          status?: string | null;
          tahun_ajaran?: string | null;
          tanggal?: string;
          updated_at?: string;
        };
        /**
         * An empty list means no foreign key leads out of this table. `nis` and `id_sekolah` are
         * plain values here, so the student or the school has to be fetched by a second query and
         * matched in code rather than embedded in the select.
         */
        Relationships: [];
      };
      /**
       * Three required strings, with no id, no defaults and no timestamps. A row can only be
       * addressed by its own values, so a delete or update has to filter by them, and the table
       * cannot tell when a pairing was made.
       */
      absensi_devices: {
        Row: {
          device_fingerprint: string;
          id_sekolah: string;
          username: string;
        };
        Insert: {
          device_fingerprint: string;
          id_sekolah: string;
          username: string;
        };
        Update: {
          device_fingerprint?: string;
          id_sekolah?: string;
          username?: string;
        };
        Relationships: [];
      };
      /**
       * One row is about a `username` on a `tanggal`, and these with `id_sekolah` are what an
       * insert must bring. `nama_guru` is a separate nullable copy, so join or compare by
       * `username` and use the name for display.
       */
      absensi_guru: {
        Row: {
          created_at: string;
          /**
           * Free-form JSON whose shape is not known to the compiler. Narrow it before reading a
           * field, and allow for null on rows where nothing was stored.
           */
          data_inval: Json | null;
          foto_bukti: string | null;
          id: string;
          id_sekolah: string;
          /**
           * Nullable on its own, independently of `jam_pulang`. A row may therefore have one, both
           * or neither, and a duration can be worked out only after checking both.
           */
          jam_masuk: string | null;
          jam_pulang: string | null;
          keterangan: string | null;
          /**
           * Zero is a valid coordinate, so test against null rather than for truthiness.
           * `lat_masuk` and `lng_masuk` are nullable separately; a point exists only when both are
           * present.
           */
          lat_masuk: number | null;
          lng_masuk: number | null;
          nama_guru: string | null;
          semester: string | null;
          status: string | null;
          tahun_ajaran: string | null;
          tanggal: string;
          username: string;
        };
        Insert: {
          created_at?: string;
          data_inval?: Json | null;
          foto_bukti?: string | null;
          id?: string;
          id_sekolah: string;
          jam_masuk?: string | null;
          jam_pulang?: string | null;
          keterangan?: string | null;
          lat_masuk?: number | null;
          lng_masuk?: number | null;
          nama_guru?: string | null;
          semester?: string | null;
          status?: string | null;
          tahun_ajaran?: string | null;
          tanggal: string;
          username: string;
        };
        Update: {
          created_at?: string;
          data_inval?: Json | null;
          foto_bukti?: string | null;
          id?: string;
          id_sekolah?: string;
          jam_masuk?: string | null;
          jam_pulang?: string | null;
          keterangan?: string | null;
          lat_masuk?: number | null;
          lng_masuk?: number | null;
          nama_guru?: string | null;
          semester?: string | null;
          status?: string | null;
          tahun_ajaran?: string | null;
          tanggal?: string;
          username?: string;
        };
        Relationships: [];
      };
      /**
       * `username` is the value other data points at: pegawai has a foreign key to it. No `id`
       * column exists, and `auth_id` may be null, so a lookup by `auth_id` can miss an account
       * that a lookup by `username` finds.
       */
      akun: {
        Row: {
          auth_id: string | null;
          created_at: string;
          fcm_token: string | null;
          gender: string | null;
          id_sekolah: string;
          kelas: string | null;
          mapel: string | null;
          nama: string | null;
          password: string | null;
          /**
           * Plain text and nullable, not a union of known roles. A misspelt role compiles, and a
           * comparison has to decide what a null role means instead of falling through by chance.
           */
          role: string | null;
          username: string;
          wali_kelas: string | null;
          /**
           * Stored as text, unlike the Json columns of other tables. An object has to be
           * serialised before writing and parsed after reading, with null handled before the
           * parse.
           */
          web_push_sub: string | null;
        };
        Insert: {
          auth_id?: string | null;
          created_at?: string;
          fcm_token?: string | null;
          gender?: string | null;
          id_sekolah: string;
          kelas?: string | null;
          mapel?: string | null;
          nama?: string | null;
          password?: string | null;
          role?: string | null;
          username: string;
          wali_kelas?: string | null;
          web_push_sub?: string | null;
        };
        /**
         * `username` can be changed through this type, but pegawai.username_akun refers to it.
         * Whether such a change is carried over or refused depends on the foreign key's rule in
         * the database, which the types do not tell.
         */
        Update: {
          auth_id?: string | null;
          created_at?: string;
          fcm_token?: string | null;
          gender?: string | null;
          id_sekolah?: string;
          kelas?: string | null;
          mapel?: string | null;
          nama?: string | null;
          password?: string | null;
          role?: string | null;
          username?: string;
          wali_kelas?: string | null;
          web_push_sub?: string | null;
        };
        Relationships: [];
      };
      /**
       * Rows belong to an app and not to a school: there is no `id_sekolah` here, so the usual
       * school filter would fail on this table.
       */
      app_versions: {
        Row: {
          app_id: string;
          download_url: string;
          /**
           * Non-null in Row and optional in Insert, so a version added without it takes the
           * database's default instead of being left undecided.
           */
          force_update: boolean;
          live_update_notes: string | null;
          /**
           * The three `live_update_` columns are nullable one by one. Before using the URL, check
           * that it and the version are both there, as the types do not promise that they come
           * together.
           */
          live_update_url: string | null;
          live_update_version: string | null;
          release_notes: string | null;
          /**
           * Compare versions by this number, not by `version_name`. As text "1.10.0" sorts before
           * "1.9.0", because "1" comes before "9" at the third character, whereas the number 10 is
           * greater than 9.
           */
          version_code: number;
          version_name: string;
        };
        Insert: {
          app_id: string;
          download_url: string;
          force_update?: boolean;
          live_update_notes?: string | null;
          live_update_url?: string | null;
          live_update_version?: string | null;
          release_notes?: string | null;
          version_code: number;
          version_name: string;
        };
        Update: {
          app_id?: string;
          download_url?: string;
          force_update?: boolean;
          live_update_notes?: string | null;
          live_update_url?: string | null;
          live_update_version?: string | null;
          release_notes?: string | null;
          version_code?: number;
          version_name?: string;
        };
        Relationships: [];
      };
      /**
       * The columns that describe the actor and the object, `username` and `entity`, are nullable,
       * while `action` is not. A listing should therefore be built around `action` and tolerate
       * gaps in the rest.
       */
      audit_log: {
        Row: {
          action: string;
          created_at: string;
          /**
           * A string and not Json: structured details have to be serialised by the writer, and a
           * reader cannot assume that the text parses.
           */
          details: string | null;
          entity: string | null;
          id: string;
          id_sekolah: string;
          username: string | null;
        };
        Insert: {
          action: string;
          created_at?: string;
          details?: string | null;
          entity?: string | null;
          id?: string;
          id_sekolah: string;
          username?: string | null;
        };
        Update: {
          action?: string;
          created_at?: string;
          details?: string | null;
          entity?: string | null;
          id?: string;
          id_sekolah?: string;
          username?: string | null;
        };
        Relationships: [];
      };
      /**
       * The parent of bk_kronologis, whose `kasus_id` points at `id`. That link is declared on the
       * child's side, so the empty Relationships here does not stop a select on this table from
       * embedding its chronology as an array.
       */
      bk_kasus: {
        Row: {
          created_at: string;
          id: string;
          id_sekolah: string;
          kategori: string | null;
          /**
           * Required and typed as a string, but without a foreign key in Relationships. The
           * student cannot be embedded from here and has to be looked up separately.
           */
          siswa_id: string;
          status: string;
          sumber_laporan: string | null;
          tanggal_lapor: string | null;
          tingkat_urgensi: string | null;
          updated_at: string;
        };
        Insert: {
          created_at?: string;
          id?: string;
          id_sekolah: string;
          kategori?: string | null;
          siswa_id: string;
          status?: string;
          sumber_laporan?: string | null;
          tanggal_lapor?: string | null;
          tingkat_urgensi?: string | null;
          updated_at?: string;
        };
        Update: {
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          kategori?: string | null;
          siswa_id?: string;
          status?: string;
          sumber_laporan?: string | null;
          tanggal_lapor?: string | null;
          tingkat_urgensi?: string | null;
          updated_at?: string;
        };
        Relationships: [];
      };
      /**
       * Has no `id_sekolah` of its own. To limit entries to one school, go through `kasus_id` to
       * bk_kasus and filter by the school there; a direct filter would name a column that does not
       * exist.
       */
      bk_kronologis: {
        Row: {
          catatan: string | null;
          created_at: string;
          guru_bk_id: string | null;
          id: string;
          kasus_id: string;
          /**
           * Nullable, whereas `created_at` is not. Sorting by `tanggal` alone leaves the undated
           * entries wherever the database puts nulls, so a stable order needs a second sort
           * column.
           */
          tanggal: string | null;
        };
        Insert: {
          catatan?: string | null;
          created_at?: string;
          guru_bk_id?: string | null;
          id?: string;
          kasus_id: string;
          tanggal?: string | null;
        };
        Update: {
          catatan?: string | null;
          created_at?: string;
          guru_bk_id?: string | null;
          id?: string;
          kasus_id?: string;
          tanggal?: string | null;
        };
        /**
         * The Supabase client reads these entries to type embedded selects. `columns` holds the
         * column on this side and `referencedColumns` the one on the other side, pairwise by
         * position; the literal names have to match the database exactly, or the embed fails to
         * type.
         */
        Relationships: [{
          foreignKeyName: "bk_kronologis_kasus_id_fkey";
          columns: ["kasus_id"];
          /**
           * False means that several rows here may share one `kasus_id`. Seen from this table the
           * case is a single object; seen from bk_kasus the entries are an array, possibly empty.
           */
          isOneToOne: false;
          referencedRelation: "bk_kasus";
          referencedColumns: ["id"];
        },];
      };
      /**
       * Carries `siswa_id` but no `kasus_id`, so a session can be related to a case only through
       * the student. With two cases for the same student, nothing in the row tells which of them
       * it belongs to.
       */
      bk_sesi: {
        Row: {
          guru_bk_id: string | null;
          id: string;
          id_sekolah: string;
          jadwal: string | null;
          jenis_sesi: string | null;
          siswa_id: string;
          /**
           * Never null when read, and filled by the database when an insert leaves it out. A new
           * session thus has a status from the start, and code needs no branch for a missing one.
           */
          status_kehadiran: string;
          updated_at: string;
        };
        Insert: {
          guru_bk_id?: string | null;
          id?: string;
          id_sekolah: string;
          jadwal?: string | null;
          jenis_sesi?: string | null;
          siswa_id: string;
          status_kehadiran?: string;
          updated_at?: string;
        };
        Update: {
          guru_bk_id?: string | null;
          id?: string;
          id_sekolah?: string;
          jadwal?: string | null;
          jenis_sesi?: string | null;
          siswa_id?: string;
          status_kehadiran?: string;
          updated_at?: string;
        };
        Relationships: [];
      };
      /**
       * The author is held as `username_guru` and is required; class, date and even the text
       * itself may be null. Treat a null `teks` as no text before trimming or searching it.
       */
      catatan_guru: {
        Row: {
          created_at: string;
          id: string;
          id_sekolah: string;
          kelas: string | null;
          semester: string | null;
          tahun_ajaran: string | null;
          tanggal: string | null;
          teks: string | null;
          username_guru: string;
        };
        Insert: {
          created_at?: string;
          id?: string;
          id_sekolah: string;
          kelas?: string | null;
          semester?: string | null;
          tahun_ajaran?: string | null;
          tanggal?: string | null;
          teks?: string | null;
          username_guru: string;
        };
        Update: {
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          kelas?: string | null;
          semester?: string | null;
          tahun_ajaran?: string | null;
          tanggal?: string | null;
          teks?: string | null;
          username_guru?: string;
        };
        Relationships: [];
      };
      /**
       * `nis` is required, while `nama` and `kelas` are nullable copies next to it. Match by `nis`
       * within a school; the copies may be missing and do not follow a change in the siswa table
       * through any declared link.
       */
      catatan_siswa: {
        Row: {
          catatan: string | null;
          created_at: string;
          id: string;
          id_sekolah: string;
          jenis: string | null;
          kelas: string | null;
          nama: string | null;
          nis: string;
          pelapor: string | null;
          /**
           * Nullable here, unlike `poin` in pelanggaran, which is a plain number. Adding the two
           * tables together needs a fallback for null on this side.
           */
          poin: number | null;
          semester: string | null;
          tahun_ajaran: string | null;
          tanggal: string | null;
        };
        Insert: {
          catatan?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah: string;
          jenis?: string | null;
          kelas?: string | null;
          nama?: string | null;
          nis: string;
          pelapor?: string | null;
          poin?: number | null;
          semester?: string | null;
          tahun_ajaran?: string | null;
          tanggal?: string | null;
        };
        Update: {
          catatan?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          jenis?: string | null;
          kelas?: string | null;
          nama?: string | null;
          nis?: string;
          pelapor?: string | null;
          poin?: number | null;
          semester?: string | null;
          tahun_ajaran?: string | null;
          tanggal?: string | null;
        };
        Relationships: [];
      };
      /**
       * One row of settings per school, keyed by `id_sekolah`, with no separate id. An insert
       * needs nothing but the school; the remaining columns are either nullable or have a default.
       */
      config: {
        Row: {
          app_logo: string | null;
          created_at: string;
          id_sekolah: string;
          /**
           * Text, although the `pengaturan_` columns beside it are Json. It is not parsed on
           * arrival like they are, so the reader has to interpret the string itself.
           */
          master_evaluasi: string | null;
          /**
           * The only one of the four `pengaturan_` columns that the database keeps from being SQL
           * null. To the compiler it is still the same type as its neighbours, as Json includes
           * null, so the difference shows in the wording and not in any error.
           */
          pengaturan_akademik: Json;
          pengaturan_keuangan: Json | null;
          pengaturan_persuratan: Json | null;
          pengaturan_piket: Json | null;
          semester: string | null;
          tahun_ajaran: string | null;
        };
        Insert: {
          app_logo?: string | null;
          created_at?: string;
          id_sekolah: string;
          master_evaluasi?: string | null;
          pengaturan_akademik?: Json;
          pengaturan_keuangan?: Json | null;
          pengaturan_persuratan?: Json | null;
          pengaturan_piket?: Json | null;
          semester?: string | null;
          tahun_ajaran?: string | null;
        };
        /**
         * Writing a Json column replaces the whole value. To change a single setting, the other
         * settings have to be sent along, or they are lost; two devices that do so at once
         * overwrite each other.
         */
        Update: {
          app_logo?: string | null;
          created_at?: string;
          id_sekolah?: string;
          master_evaluasi?: string | null;
          pengaturan_akademik?: Json;
          pengaturan_keuangan?: Json | null;
          pengaturan_persuratan?: Json | null;
          pengaturan_piket?: Json | null;
          semester?: string | null;
          tahun_ajaran?: string | null;
        };
        Relationships: [{
          foreignKeyName: "config_id_sekolah_fkey";
          columns: ["id_sekolah"];
          /**
           * True because a school has at most one config row. An embed from sekolah therefore
           * gives a single object or null, not an array; code that maps over it or takes index 0
           * would be wrong.
           */
          isOneToOne: true;
          referencedRelation: "sekolah";
          referencedColumns: ["id_sekolah"];
        },];
      };
      /**
       * Questions sit in `content` as JSON and may be null, so an entry can exist with a title and
       * a `game_type` but nothing to play. Check the content before starting a game from it.
       */
      game_bank_soal: {
        Row: {
          content: Json | null;
          created_at: string;
          /**
           * Null stands for an entry that refers to no folder. Listing those needs an `is null`
           * filter, since comparing with null by equality matches nothing in SQL.
           */
          folder_id: string | null;
          game_type: string;
          id: string;
          id_guru: string;
          id_sekolah: string;
          title: string;
          updated_at: string;
        };
        Insert: {
          content?: Json | null;
          created_at?: string;
          folder_id?: string | null;
          game_type: string;
          id?: string;
          id_guru: string;
          id_sekolah: string;
          title: string;
          updated_at?: string;
        };
        Update: {
          content?: Json | null;
          created_at?: string;
          folder_id?: string | null;
          game_type?: string;
          id?: string;
          id_guru?: string;
          id_sekolah?: string;
          title?: string;
          updated_at?: string;
        };
        /**
         * Leads to game_folders. A folder has many entries while each entry has at most one
         * folder, so an embedded folder is an object or null.
         */
        Relationships: [{
          foreignKeyName: "game_bank_soal_folder_id_fkey";
          columns: ["folder_id"];
          isOneToOne: false;
          referencedRelation: "game_folders";
          referencedColumns: ["id"];
        },];
      };
      /**
       * Folders form a tree within one table: `parent_id` holds the `id` of another folder.
       * Building the tree takes a pass that groups rows by `parent_id`, with the null group as its
       * top level.
       */
      game_folders: {
        Row: {
          created_at: string;
          id: string;
          id_guru: string;
          id_sekolah: string;
          name: string;
          parent_id: string | null;
        };
        Insert: {
          created_at?: string;
          id?: string;
          id_guru: string;
          id_sekolah: string;
          name: string;
          parent_id?: string | null;
        };
        Update: {
          created_at?: string;
          id?: string;
          id_guru?: string;
          id_sekolah?: string;
          name?: string;
          /**
           * Moving a folder is a change of this one field, and null moves it to the top. The type
           * accepts any string, including the folder's own id or that of a descendant, so the
           * mover has to rule out a loop before a recursive walk relies on the tree.
           */
          parent_id?: string | null;
        };
        /**
         * Both ends are game_folders, so the link can be read upwards to the parent or downwards
         * to the children. The direction has to be made clear in a select; the key's name and its
         * column are the means for that.
         */
        Relationships: [{
          foreignKeyName: "game_folders_parent_id_fkey";
          columns: ["parent_id"];
          isOneToOne: false;
          referencedRelation: "game_folders";
          referencedColumns: ["id"];
        },];
      };
      /**
       * Describes a kind of item with a quantity, not a single piece: the counts by condition
       * stand beside the total. The log, damage report and loan tables each point here through
       * their own `id_aset`.
       */
      inventaris_aset: {
        Row: {
          bahan: string | null;
          created_at: string;
          foto: string | null;
          harga_satuan: number | null;
          id: string;
          /**
           * Has no entry in Relationships even though inventaris_lokasi exists, so the place
           * cannot be embedded. `nama_lokasi` holds the name as text in the same row and is
           * nullable separately.
           */
          id_lokasi: string | null;
          id_sekolah: string;
          /**
           * `is_dapat_dipinjam` and `is_dihapuskan` are two separate booleans, both never null
           * when read. The types do not tie them together, so a list of items to lend has to look
           * at both.
           */
          is_dapat_dipinjam: boolean;
          is_dihapuskan: boolean;
          /**
           * The total and its three parts are independent nullable numbers. With a total of 10,
           * counts of 7, 2 and 1 agree, but nothing in the types makes them: whoever changes one
           * part has to bring the others into line.
           */
          jumlah: number | null;
          jumlah_baik: number | null;
          jumlah_rusak_berat: number | null;
          jumlah_rusak_ringan: number | null;
          kategori: string | null;
          keterangan: string | null;
          kode_inventaris: string | null;
          kondisi: string | null;
          merk: string | null;
          nama_barang: string;
          nama_lokasi: string | null;
          /**
           * Writable like any other column, so it is not typed as computed from `harga_satuan` and
           * `jumlah`. A change of price or quantity should send a new total along, or the stored
           * one stays as it was.
           */
          nilai_total: number | null;
          nomor_registrasi: string | null;
          satuan: string | null;
          sumber_dana: string | null;
          tahun_pengadaan: number | null;
          tahun_perolehan: number | null;
          tipe: string | null;
        };
        Insert: {
          bahan?: string | null;
          created_at?: string;
          foto?: string | null;
          harga_satuan?: number | null;
          id?: string;
          id_lokasi?: string | null;
          id_sekolah: string;
          is_dapat_dipinjam?: boolean;
          is_dihapuskan?: boolean;
          jumlah?: number | null;
          jumlah_baik?: number | null;
          jumlah_rusak_berat?: number | null;
          jumlah_rusak_ringan?: number | null;
          kategori?: string | null;
          keterangan?: string | null;
          kode_inventaris?: string | null;
          kondisi?: string | null;
          merk?: string | null;
          nama_barang: string;
          nama_lokasi?: string | null;
          nilai_total?: number | null;
          nomor_registrasi?: string | null;
          satuan?: string | null;
          sumber_dana?: string | null;
          tahun_pengadaan?: number | null;
          tahun_perolehan?: number | null;
          tipe?: string | null;
        };
        Update: {
          bahan?: string | null;
          created_at?: string;
          foto?: string | null;
          harga_satuan?: number | null;
          id?: string;
          id_lokasi?: string | null;
          id_sekolah?: string;
          is_dapat_dipinjam?: boolean;
          is_dihapuskan?: boolean;
          jumlah?: number | null;
          jumlah_baik?: number | null;
          jumlah_rusak_berat?: number | null;
          jumlah_rusak_ringan?: number | null;
          kategori?: string | null;
          keterangan?: string | null;
          kode_inventaris?: string | null;
          kondisi?: string | null;
          merk?: string | null;
          nama_barang?: string;
          nama_lokasi?: string | null;
          nilai_total?: number | null;
          nomor_registrasi?: string | null;
          satuan?: string | null;
          sumber_dana?: string | null;
          tahun_pengadaan?: number | null;
          tahun_perolehan?: number | null;
          tipe?: string | null;
        };
        Relationships: [];
      };
      /**
       * inventaris_aset names its `kategori` as text and has no foreign key to this table.
       * Renaming a category here therefore has no declared effect on the items that carry the old
       * name.
       */
      inventaris_kategori: {
        Row: {
          id: string;
          id_sekolah: string;
          nama_kategori: string;
          /**
           * `prefix` and `prefix_kode` are two separate nullable columns. Filling one does not
           * fill the other, so a reader has to know which of them a given row uses.
           */
          prefix: string | null;
          prefix_kode: string | null;
        };
        Insert: {
          id?: string;
          id_sekolah: string;
          nama_kategori: string;
          prefix?: string | null;
          prefix_kode?: string | null;
        };
        Update: {
          id?: string;
          id_sekolah?: string;
          nama_kategori?: string;
          prefix?: string | null;
          prefix_kode?: string | null;
        };
        Relationships: [];
      };
      /**
       * The report keeps `nama_aset` and `kode_inventaris` as its own text beside a nullable
       * `id_aset`. It can be shown even when it points to no item, and code that opens the item
       * has to allow for that.
       */
      inventaris_laporan_kerusakan: {
        Row: {
          catatan_proses: string | null;
          created_at: string;
          deskripsi_kerusakan: string | null;
          foto_proses_url: string | null;
          foto_url: string | null;
          id: string;
          id_aset: string | null;
          id_petugas_proses: string | null;
          id_sekolah: string;
          kode_inventaris: string | null;
          lokasi_kerusakan: string | null;
          nama_aset: string | null;
          nama_pelapor: string | null;
          nama_petugas_proses: string | null;
          /**
           * Null until something sets it; the types do not couple it to `status`. A step that
           * changes the status should send the time and the `_petugas_proses` fields in the same
           * update, so that a reader never meets them half done.
           */
          processed_at: string | null;
          role_pelapor: string | null;
          status: string;
          tingkat_kerusakan: string | null;
          updated_at: string;
          username_pelapor: string | null;
        };
        Insert: {
          catatan_proses?: string | null;
          created_at?: string;
          deskripsi_kerusakan?: string | null;
          foto_proses_url?: string | null;
          foto_url?: string | null;
          id?: string;
          id_aset?: string | null;
          id_petugas_proses?: string | null;
          id_sekolah: string;
          kode_inventaris?: string | null;
          lokasi_kerusakan?: string | null;
          nama_aset?: string | null;
          nama_pelapor?: string | null;
          nama_petugas_proses?: string | null;
          processed_at?: string | null;
          role_pelapor?: string | null;
          status?: string;
          tingkat_kerusakan?: string | null;
          updated_at?: string;
          username_pelapor?: string | null;
        };
        Update: {
          catatan_proses?: string | null;
          created_at?: string;
          deskripsi_kerusakan?: string | null;
          foto_proses_url?: string | null;
          foto_url?: string | null;
          id?: string;
          id_aset?: string | null;
          id_petugas_proses?: string | null;
          id_sekolah?: string;
          kode_inventaris?: string | null;
          lokasi_kerusakan?: string | null;
          nama_aset?: string | null;
          nama_pelapor?: string | null;
          nama_petugas_proses?: string | null;
          processed_at?: string | null;
          role_pelapor?: string | null;
          status?: string;
          tingkat_kerusakan?: string | null;
          updated_at?: string;
          username_pelapor?: string | null;
        };
        /**
         * The embedded item is an object or null, as `id_aset` is nullable. One item may have any
         * number of reports.
         */
        Relationships: [{
          foreignKeyName: "inventaris_laporan_kerusakan_id_aset_fkey";
          columns: ["id_aset"];
          isOneToOne: false;
          referencedRelation: "inventaris_aset";
          referencedColumns: ["id"];
        },];
      };
      /**
       * Holds old and new values side by side as `_lama` and `_baru`, so an entry can be read
       * without replaying the earlier ones. Any of the four may be null, for example where an
       * entry concerns the place and not the condition.
       */
      inventaris_log: {
        Row: {
          aksi: string | null;
          catatan: string | null;
          created_at: string;
          id: string;
          id_aset: string | null;
          id_petugas: string | null;
          id_sekolah: string;
          kondisi_baru: string | null;
          kondisi_lama: string | null;
          lokasi_baru: string | null;
          lokasi_lama: string | null;
          nama_petugas: string | null;
          tipe_log: string | null;
        };
        Insert: {
          aksi?: string | null;
          catatan?: string | null;
          created_at?: string;
          id?: string;
          id_aset?: string | null;
          id_petugas?: string | null;
          id_sekolah: string;
          kondisi_baru?: string | null;
          kondisi_lama?: string | null;
          lokasi_baru?: string | null;
          lokasi_lama?: string | null;
          nama_petugas?: string | null;
          tipe_log?: string | null;
        };
        Update: {
          aksi?: string | null;
          catatan?: string | null;
          created_at?: string;
          id?: string;
          id_aset?: string | null;
          id_petugas?: string | null;
          id_sekolah?: string;
          kondisi_baru?: string | null;
          kondisi_lama?: string | null;
          lokasi_baru?: string | null;
          lokasi_lama?: string | null;
          nama_petugas?: string | null;
          tipe_log?: string | null;
        };
        /**
         * Links to the item by `id_aset`, but that column is nullable, so a history fetched per
         * item leaves out the entries that name none.
         */
        Relationships: [{
          foreignKeyName: "inventaris_log_id_aset_fkey";
          columns: ["id_aset"];
          isOneToOne: false;
          referencedRelation: "inventaris_aset";
          referencedColumns: ["id"];
        },];
      };
      /**
       * Just a name within a school. The typed contract does not forbid two rows with the same
       * `nama_lokasi`, so use `id` to tell them apart.
       */
      inventaris_lokasi: {
        Row: {
          id: string;
          id_sekolah: string;
          nama_lokasi: string;
        };
        Insert: {
          id?: string;
          id_sekolah: string;
          nama_lokasi: string;
        };
        Update: {
          id?: string;
          id_sekolah?: string;
          nama_lokasi?: string;
        };
        Relationships: [];
      };
      /**
       * A loan with the item's and borrower's names stored as text in the row. Of the loan's own
       * details an insert must give `jumlah` alone; `status` gets a default, and the dates may
       * stay null.
       */
      inventaris_peminjaman: {
        Row: {
          catatan_admin: string | null;
          created_at: string;
          id: string;
          id_admin: string | null;
          id_aset: string | null;
          id_peminjam: string | null;
          id_sekolah: string;
          /**
           * A required number without a default, so the caller has to decide it. The type allows
           * zero, negatives and fractions, and limits on those have to come from the form or from
           * the database.
           */
          jumlah: number;
          keperluan: string | null;
          kondisi_saat_kembali: string | null;
          nama_admin: string | null;
          nama_barang: string | null;
          nama_peminjam: string | null;
          no_wa: string | null;
          role_peminjam: string | null;
          status: string;
          tanda_tangan: string | null;
          /**
           * Separate from `tanggal_kembali_rencana`, so planned and real return can be compared.
           * Null here means that no real return is recorded, and such a comparison has to skip the
           * row or use today's date on purpose.
           */
          tanggal_kembali_aktual: string | null;
          tanggal_kembali_rencana: string | null;
          tanggal_pinjam: string | null;
        };
        Insert: {
          catatan_admin?: string | null;
          created_at?: string;
          id?: string;
          id_admin?: string | null;
          id_aset?: string | null;
          id_peminjam?: string | null;
          id_sekolah: string;
          jumlah: number;
          keperluan?: string | null;
          kondisi_saat_kembali?: string | null;
          nama_admin?: string | null;
          nama_barang?: string | null;
          nama_peminjam?: string | null;
          no_wa?: string | null;
          role_peminjam?: string | null;
          status?: string;
          tanda_tangan?: string | null;
          tanggal_kembali_aktual?: string | null;
          tanggal_kembali_rencana?: string | null;
          tanggal_pinjam?: string | null;
        };
        Update: {
          catatan_admin?: string | null;
          created_at?: string;
          id?: string;
          id_admin?: string | null;
          id_aset?: string | null;
          id_peminjam?: string | null;
          id_sekolah?: string;
          jumlah?: number;
          keperluan?: string | null;
          kondisi_saat_kembali?: string | null;
          nama_admin?: string | null;
          nama_barang?: string | null;
          nama_peminjam?: string | null;
          no_wa?: string | null;
          role_peminjam?: string | null;
          status?: string;
          tanda_tangan?: string | null;
          tanggal_kembali_aktual?: string | null;
          tanggal_kembali_rencana?: string | null;
          tanggal_pinjam?: string | null;
        };
        Relationships: [{
          foreignKeyName: "inventaris_peminjaman_id_aset_fkey";
          columns: ["id_aset"];
          isOneToOne: false;
          referencedRelation: "inventaris_aset";
          referencedColumns: ["id"];
        },];
      };
      /**
       * Carries three times, out, back and home, which may each be null. No `semester` or
       * `tahun_ajaran` is stored, so selecting a school period has to be done through `tanggal`.
       */
      izin_siswa: {
        Row: {
          alasan: string | null;
          created_at: string;
          id: string;
          id_sekolah: string;
          kategori_izin: string | null;
          kelas: string | null;
          nama_siswa: string | null;
          nis: string | null;
          petugas_piket: string | null;
          status: string;
          tanggal: string;
          updated_at: string;
          waktu_keluar: string | null;
          waktu_kembali: string | null;
          waktu_pulang: string | null;
        };
        Insert: {
          alasan?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah: string;
          kategori_izin?: string | null;
          kelas?: string | null;
          nama_siswa?: string | null;
          nis?: string | null;
          petugas_piket?: string | null;
          /**
           * Required here, whereas most tables with a `status` let the database fill it in.
           * Leaving it out is a compile error rather than a silent default, so each place that
           * creates a permit has to state the starting status.
           */
          status: string;
          tanggal: string;
          updated_at?: string;
          waktu_keluar?: string | null;
          waktu_kembali?: string | null;
          waktu_pulang?: string | null;
        };
        Update: {
          alasan?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          kategori_izin?: string | null;
          kelas?: string | null;
          nama_siswa?: string | null;
          nis?: string | null;
          petugas_piket?: string | null;
          status?: string;
          tanggal?: string;
          updated_at?: string;
          waktu_keluar?: string | null;
          waktu_kembali?: string | null;
          waktu_pulang?: string | null;
        };
        Relationships: [];
      };
      /**
       * A slot is described by class, day, period number and school period, all required. Subject
       * and teacher are nullable, which lets a slot exist before anyone is assigned to it.
       */
      jadwal_master: {
        Row: {
          /**
           * Written by the caller here, unlike `hari` in absensi, which is read-only. The two
           * columns share a name and not necessarily a format, so do not copy one to the other.
           */
          hari: string;
          /**
           * A number, where most tables have a string id. It may be left out on insert, and it
           * must not be compared with an id held as text, for example one taken from a URL.
           */
          id: number;
          id_sekolah: string;
          jam_ke: number;
          jam_mulai: string | null;
          jam_selesai: string | null;
          kelas: string;
          /**
           * Missing from Insert and Update, so changing the subject means writing `mapel` and
           * reading the row again for the key that belongs to it. A key kept from before the
           * change may no longer match.
           */
          kunci_mapel: SubjectKey | null;
          mapel: string | null;
          nama_guru: string | null;
          ruang: string | null;
          semester: string;
          tahun_ajaran: string;
          username_guru: string | null;
        };
        Insert: {
          hari: string;
          id?: number;
          id_sekolah: string;
          jam_ke: number;
          jam_mulai?: string | null;
          jam_selesai?: string | null;
          kelas: string;
          mapel?: string | null;
          nama_guru?: string | null;
          ruang?: string | null;
          semester: string;
          tahun_ajaran: string;
          username_guru?: string | null;
        };
        Update: {
          hari?: string;
          id?: number;
          id_sekolah?: string;
          jam_ke?: number;
          jam_mulai?: string | null;
          jam_selesai?: string | null;
          kelas?: string;
          mapel?: string | null;
          nama_guru?: string | null;
          ruang?: string | null;
          semester?: string;
          tahun_ajaran?: string;
          username_guru?: string | null;
        };
        Relationships: [];
      };
      /**
       * Settings of one school for one period, and all three of those values are required.
       * `settings` is required too and has no default, so an insert has to bring a whole object,
       * even if an empty one.
       */
      jadwal_settings: {
        Row: {
          id_sekolah: string;
          semester: string;
          settings: Json;
          tahun_ajaran: string;
          updated_at: string | null;
        };
        Insert: {
          id_sekolah: string;
          semester: string;
          settings: Json;
          tahun_ajaran: string;
          updated_at?: string | null;
        };
        Update: {
          id_sekolah?: string;
          semester?: string;
          settings?: Json;
          tahun_ajaran?: string;
          updated_at?: string | null;
        };
        Relationships: [];
      };
      /**
       * The id is called `id_jurnal`, so generic code that expects `id` does not work on this
       * table. The subject text is `mata_pelajaran` here, while its key has the usual name
       * `kunci_mapel`.
       */
      jurnal_akademik: {
        Row: {
          created_at: string;
          id_jurnal: string;
          id_sekolah: string;
          kelas: string | null;
          /**
           * Read-only, and the right column for matching a journal with absensi or nilai, because
           * those store the subject text under another column name, `mapel`.
           */
          kunci_mapel: SubjectKey | null;
          mata_pelajaran: string | null;
          materi_kegiatan: string | null;
          nama_guru: string | null;
          semester: string | null;
          tahun_ajaran: string | null;
          tanggal: string | null;
          updated_at: string;
          username_guru: string | null;
        };
        Insert: {
          created_at?: string;
          id_jurnal?: string;
          id_sekolah: string;
          kelas?: string | null;
          mata_pelajaran?: string | null;
          materi_kegiatan?: string | null;
          nama_guru?: string | null;
          semester?: string | null;
          tahun_ajaran?: string | null;
          tanggal?: string | null;
          updated_at?: string;
          username_guru?: string | null;
        };
        Update: {
          created_at?: string;
          id_jurnal?: string;
          id_sekolah?: string;
          kelas?: string | null;
          mata_pelajaran?: string | null;
          materi_kegiatan?: string | null;
          nama_guru?: string | null;
          semester?: string | null;
          tahun_ajaran?: string | null;
          tanggal?: string | null;
          updated_at?: string;
          username_guru?: string | null;
        };
        Relationships: [];
      };
      /**
       * Has `mata_pelajaran` but no `kunci_mapel`. Matching a row with subject-keyed tables
       * therefore needs a key worked out in code, or a match by class, date and `jam_ke` instead.
       */
      jurnal_piket: {
        Row: {
          guru_inval: string | null;
          guru_pengampu: string | null;
          id: string;
          id_sekolah: string;
          jam_ke: number;
          kelas: string;
          mata_pelajaran: string | null;
          petugas_piket: string | null;
          status_guru: string | null;
          tanggal: string;
          tugas_pengganti: string | null;
          updated_at: string;
        };
        Insert: {
          guru_inval?: string | null;
          guru_pengampu?: string | null;
          id?: string;
          id_sekolah: string;
          jam_ke: number;
          kelas: string;
          mata_pelajaran?: string | null;
          petugas_piket?: string | null;
          status_guru?: string | null;
          tanggal: string;
          tugas_pengganti?: string | null;
          updated_at?: string;
        };
        Update: {
          guru_inval?: string | null;
          guru_pengampu?: string | null;
          id?: string;
          id_sekolah?: string;
          jam_ke?: number;
          kelas?: string;
          mata_pelajaran?: string | null;
          petugas_piket?: string | null;
          status_guru?: string | null;
          tanggal?: string;
          tugas_pengganti?: string | null;
          updated_at?: string;
        };
        Relationships: [];
      };
      /**
       * An entry has a first day and perhaps a last one. `tanggal_akhir` is nullable, so code
       * testing whether a day falls within it should fall back to `tanggal`: an entry from
       * 2024-05-01 with no end then covers that one day.
       */
      kalender: {
        Row: {
          id: string;
          id_sekolah: string;
          jenis: string;
          nama: string;
          tanggal: string;
          tanggal_akhir: string | null;
        };
        Insert: {
          id?: string;
          id_sekolah: string;
          jenis?: string;
          nama: string;
          tanggal: string;
          tanggal_akhir?: string | null;
        };
        Update: {
          id?: string;
          id_sekolah?: string;
          jenis?: string;
          nama?: string;
          tanggal?: string;
          tanggal_akhir?: string | null;
        };
        Relationships: [];
      };
      /**
       * A card per student and school year, with one nullable amount for each of the twelve months
       * as its own column. The columns are listed alphabetically, so taking the order from the
       * object's keys puts `ags` before `jan`; a calendar needs its own list of months.
       */
      kartu_tagihan: {
        Row: {
          /**
           * Null and 0 are different values for a month. A test for truthiness treats both alike,
           * so compare with null where an amount of nothing must be told from no amount.
           */
          ags: number | null;
          apr: number | null;
          des: number | null;
          feb: number | null;
          /**
           * Text, as is `tagihan_lain`, unlike the numeric months. It cannot be added to them
           * without being parsed first.
           */
          harga_lain: string | null;
          id: string;
          id_sekolah: string;
          jan: number | null;
          jul: number | null;
          jun: number | null;
          kelas: string | null;
          /**
           * An array that is never null when read, so it can be searched without a guard. An
           * update replaces it whole: to add one entry, send the earlier ones as well, and read
           * them freshly to keep what another device has added.
           */
          lunas: string[];
          mar: number | null;
          mei: number | null;
          nis: string;
          nominal: number | null;
          nov: number | null;
          okt: number | null;
          sep: number | null;
          tagihan_lain: string | null;
          tahun_ajaran: string;
        };
        /**
         * `nis` and `tahun_ajaran` identify the card within a school and have to be given. Month
         * amounts left out become null or whatever default the database has, which the optional
         * mark alone does not reveal.
         */
        Insert: {
          ags?: number | null;
          apr?: number | null;
          des?: number | null;
          feb?: number | null;
          harga_lain?: string | null;
          id?: string;
          id_sekolah: string;
          jan?: number | null;
          jul?: number | null;
          jun?: number | null;
          kelas?: string | null;
          lunas?: string[];
          mar?: number | null;
          mei?: number | null;
          nis: string;
          nominal?: number | null;
          nov?: number | null;
          okt?: number | null;
          sep?: number | null;
          tagihan_lain?: string | null;
          tahun_ajaran: string;
        };
        Update: {
          ags?: number | null;
          apr?: number | null;
          des?: number | null;
          feb?: number | null;
          harga_lain?: string | null;
          id?: string;
          id_sekolah?: string;
          jan?: number | null;
          jul?: number | null;
          jun?: number | null;
          kelas?: string | null;
          lunas?: string[];
          mar?: number | null;
          mei?: number | null;
          nis?: string;
          nominal?: number | null;
          nov?: number | null;
          okt?: number | null;
          sep?: number | null;
          tagihan_lain?: string | null;
          tahun_ajaran?: string;
        };
        Relationships: [];
      };
      /**
       * `nominal_default` and `urut` are never null when read, so amounts and sorting need no
       * fallback. Two rows that both took the default `urut` share the same place, so sort by a
       * second column to keep the order steady.
       */
      kategori_keuangan: {
        Row: {
          created_at: string;
          id: string;
          id_sekolah: string;
          nama_tagihan: string;
          nominal_default: number;
          sifat: string | null;
          /**
           * Nullable text. A reader has to give null a meaning of its own before comparing it with
           * a class name, since it equals none of them.
           */
          target_kelas: string | null;
          urut: number;
        };
        Insert: {
          created_at?: string;
          id?: string;
          id_sekolah: string;
          nama_tagihan: string;
          nominal_default?: number;
          sifat?: string | null;
          target_kelas?: string | null;
          urut?: number;
        };
        Update: {
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          nama_tagihan?: string;
          nominal_default?: number;
          sifat?: string | null;
          target_kelas?: string | null;
          urut?: number;
        };
        Relationships: [];
      };
      /**
       * `jam_kedatangan` is kept as text next to `tanggal`, and it may be null. Working out how
       * late someone was needs both, plus a start time that this table does not hold.
       */
      keterlambatan: {
        Row: {
          alasan: string | null;
          created_at: string;
          id: string;
          id_sekolah: string;
          jam_kedatangan: string | null;
          kelas: string | null;
          nama_siswa: string | null;
          nis: string | null;
          petugas_piket: string | null;
          semester: string | null;
          tahun_ajaran: string | null;
          tanggal: string;
        };
        Insert: {
          alasan?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah: string;
          jam_kedatangan?: string | null;
          kelas?: string | null;
          nama_siswa?: string | null;
          nis?: string | null;
          petugas_piket?: string | null;
          semester?: string | null;
          tahun_ajaran?: string | null;
          tanggal: string;
        };
        Update: {
          alasan?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          jam_kedatangan?: string | null;
          kelas?: string | null;
          nama_siswa?: string | null;
          nis?: string | null;
          petugas_piket?: string | null;
          semester?: string | null;
          tahun_ajaran?: string | null;
          tanggal?: string;
        };
        Relationships: [];
      };
      /**
       * One student's result for the exam in `ujian_id`. The score and the three counts are
       * nullable apart from each other, so a row may exist before it has been marked in full.
       */
      ljk_hasil: {
        Row: {
          created_at: string;
          id: string;
          id_sekolah: string;
          /**
           * Never null and written separately from `skor_akhir`. Changing the score does not reset
           * it through these types, so code that marks an exam again has to decide whether the
           * copied grade is still up to date.
           */
          is_synced_nilai: boolean;
          /**
           * Answers as free JSON. Comparing them with `kunci_jawaban` of the exam, which is Json
           * too, means narrowing both sides; neither length nor item type is promised.
           */
          jawaban_siswa: Json | null;
          jumlah_benar: number | null;
          jumlah_kosong: number | null;
          jumlah_salah: number | null;
          kelas: string | null;
          metode_scan: string | null;
          nama_siswa: string | null;
          nis: string;
          skor_akhir: number | null;
          ujian_id: string;
          updated_at: string | null;
        };
        Insert: {
          created_at?: string;
          id?: string;
          id_sekolah: string;
          is_synced_nilai?: boolean;
          jawaban_siswa?: Json | null;
          jumlah_benar?: number | null;
          jumlah_kosong?: number | null;
          jumlah_salah?: number | null;
          kelas?: string | null;
          metode_scan?: string | null;
          nama_siswa?: string | null;
          nis: string;
          skor_akhir?: number | null;
          ujian_id: string;
          updated_at?: string | null;
        };
        Update: {
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          is_synced_nilai?: boolean;
          jawaban_siswa?: Json | null;
          jumlah_benar?: number | null;
          jumlah_kosong?: number | null;
          jumlah_salah?: number | null;
          kelas?: string | null;
          metode_scan?: string | null;
          nama_siswa?: string | null;
          nis?: string;
          skor_akhir?: number | null;
          ujian_id?: string;
          updated_at?: string | null;
        };
        /**
         * Gives typed access to the exam from a result, which marking needs for the key and the
         * weights. From ljk_ujian the same link yields the array of results.
         */
        Relationships: [{
          foreignKeyName: "ljk_hasil_ujian_id_fkey";
          columns: ["ujian_id"];
          isOneToOne: false;
          referencedRelation: "ljk_ujian";
          referencedColumns: ["id"];
        },];
      };
      /**
       * Holds what marking needs: the weights for right, empty and wrong answers, the number of
       * questions and options, and the upper end of the scale. The weights and scale have
       * defaults, but `jumlah_soal` and `opsi_jawaban` must be given.
       */
      ljk_ujian: {
        Row: {
          bobot_benar: number;
          bobot_kosong: number;
          bobot_salah: number;
          created_at: string;
          grid_config: Json | null;
          id: string;
          id_sekolah: string;
          jenis_evaluasi: string | null;
          judul: string;
          jumlah_soal: number;
          kelas: string | null;
          /**
           * Non-null when stored, yet optional on insert, so an exam can be saved before its key
           * has been entered. Marking should therefore check that the key has content instead of
           * relying on it being there.
           */
          kunci_jawaban: Json;
          mapel: string | null;
          nama_guru: string | null;
          opsi_jawaban: number;
          pembuat_username: string;
          semester: string | null;
          skala_maksimal: number;
          tahun_ajaran: string | null;
          template_mode: string | null;
          updated_at: string | null;
        };
        /**
         * The exam's author is `pembuat_username` and is required, while `nama_guru` is optional
         * text. Ownership checks belong on the username.
         */
        Insert: {
          bobot_benar?: number;
          bobot_kosong?: number;
          bobot_salah?: number;
          created_at?: string;
          grid_config?: Json | null;
          id?: string;
          id_sekolah: string;
          jenis_evaluasi?: string | null;
          judul: string;
          jumlah_soal: number;
          kelas?: string | null;
          kunci_jawaban?: Json;
          mapel?: string | null;
          nama_guru?: string | null;
          opsi_jawaban: number;
          pembuat_username: string;
          semester?: string | null;
          skala_maksimal?: number;
          tahun_ajaran?: string | null;
          template_mode?: string | null;
          updated_at?: string | null;
        };
        Update: {
          bobot_benar?: number;
          bobot_kosong?: number;
          bobot_salah?: number;
          created_at?: string;
          grid_config?: Json | null;
          id?: string;
          id_sekolah?: string;
          jenis_evaluasi?: string | null;
          judul?: string;
          jumlah_soal?: number;
          kelas?: string | null;
          kunci_jawaban?: Json;
          mapel?: string | null;
          nama_guru?: string | null;
          opsi_jawaban?: number;
          pembuat_username?: string;
          semester?: string | null;
          skala_maksimal?: number;
          tahun_ajaran?: string | null;
          template_mode?: string | null;
          updated_at?: string | null;
        };
        Relationships: [];
      };
      /**
       * The primary value is `id_dokumen`, and the student number is `nis_siswa` rather than
       * `nis`. Code shared with other student tables has to map both names.
       */
      log_dokumen_rapor: {
        Row: {
          data_hash: string | null;
          dicetak_oleh: string | null;
          dicetak_pada: string;
          id_dokumen: string;
          id_sekolah: string;
          nama_siswa: string | null;
          nis_siswa: string;
          rapor_akhir: boolean;
          semester: string;
          /**
           * Has three states. `!row.status_valid` treats null like false, so compare with `===
           * false` where a document that was declared invalid must differ from one that has no
           * verdict.
           */
          status_valid: boolean | null;
          tahun_ajaran: string;
        };
        Insert: {
          data_hash?: string | null;
          dicetak_oleh?: string | null;
          dicetak_pada?: string;
          id_dokumen?: string;
          id_sekolah: string;
          nama_siswa?: string | null;
          nis_siswa: string;
          rapor_akhir?: boolean;
          semester: string;
          status_valid?: boolean | null;
          tahun_ajaran: string;
        };
        Update: {
          data_hash?: string | null;
          dicetak_oleh?: string | null;
          dicetak_pada?: string;
          id_dokumen?: string;
          id_sekolah?: string;
          nama_siswa?: string | null;
          nis_siswa?: string;
          rapor_akhir?: boolean;
          semester?: string;
          status_valid?: boolean | null;
          tahun_ajaran?: string;
        };
        Relationships: [];
      };
      /**
       * Has no column for an employee, such as the `nip_nik` in tarif_gaji; whatever a payslip
       * says about the person lies in `detail_json`. Filtering by person means looking into that
       * JSON, while school and `periode` can be filtered directly.
       */
      log_gaji: {
        Row: {
          detail_json: Json;
          id: string;
          id_sekolah: string;
          /**
           * A plain number of its own besides the JSON. tarif_gaji keeps the remaining
           * `sisa_kasbon`, and no foreign key connects the two, so a deletion here does not by
           * itself restore that balance.
           */
          kasbon_dipotong: number;
          periode: string;
          waktu_cetak: string;
        };
        Insert: {
          detail_json: Json;
          id?: string;
          id_sekolah: string;
          kasbon_dipotong?: number;
          periode: string;
          waktu_cetak?: string;
        };
        Update: {
          detail_json?: Json;
          id?: string;
          id_sekolah?: string;
          kasbon_dipotong?: number;
          periode?: string;
          waktu_cetak?: string;
        };
        Relationships: [];
      };
      /**
       * Income under the column name `nominal`, while log_pengeluaran says `nominal_keluar` and
       * log_transaksi `nominal_masuk`. Code that merges the three has to map each to a common
       * field, as v_bku does with its single `nominal`.
       */
      log_pemasukan_luar: {
        Row: {
          foto_bukti: string | null;
          id: string;
          id_sekolah: string;
          kategori: string;
          keterangan: string | null;
          nama_pihak: string | null;
          nominal: number;
          petugas: string | null;
          sumber_dana: string | null;
          tahun_ajaran: string;
          waktu: string;
        };
        Insert: {
          foto_bukti?: string | null;
          id?: string;
          id_sekolah: string;
          kategori: string;
          keterangan?: string | null;
          nama_pihak?: string | null;
          nominal: number;
          petugas?: string | null;
          sumber_dana?: string | null;
          tahun_ajaran: string;
          waktu?: string;
        };
        Update: {
          foto_bukti?: string | null;
          id?: string;
          id_sekolah?: string;
          kategori?: string;
          keterangan?: string | null;
          nama_pihak?: string | null;
          nominal?: number;
          petugas?: string | null;
          sumber_dana?: string | null;
          tahun_ajaran?: string;
          waktu?: string;
        };
        Relationships: [];
      };
      /**
       * Shares `sub_kategori`, `sumber_dana`, `tahun_ajaran` and `unit_kerja` with rapbs, but no
       * id leads from an expense to its budget line. Edits to these texts on one side can
       * therefore break a match made by value.
       */
      log_pengeluaran: {
        Row: {
          catatan_penolakan: string | null;
          /**
           * Text or null and not a boolean, in log_transaksi as well. Test for null to learn
           * whether anything is recorded, and read the text for what it says.
           */
          dikembalikan: string | null;
          foto_nota: string | null;
          id: string;
          id_sekolah: string;
          kategori: string;
          keterangan: string | null;
          nama_pihak: string | null;
          nominal_keluar: number;
          petugas: string | null;
          /**
           * Never null, and defaulted when an insert leaves it out. Sums over this table should
           * say which statuses they count, otherwise expenses at every stage are added together.
           */
          status_approval: string;
          sub_kategori: string | null;
          sumber_dana: string | null;
          tahun_ajaran: string;
          unit_kerja: string | null;
          waktu: string;
        };
        Insert: {
          catatan_penolakan?: string | null;
          dikembalikan?: string | null;
          foto_nota?: string | null;
          id?: string;
          id_sekolah: string;
          kategori: string;
          keterangan?: string | null;
          nama_pihak?: string | null;
          nominal_keluar: number;
          petugas?: string | null;
          status_approval?: string;
          sub_kategori?: string | null;
          sumber_dana?: string | null;
          tahun_ajaran: string;
          unit_kerja?: string | null;
          waktu?: string;
        };
        Update: {
          catatan_penolakan?: string | null;
          dikembalikan?: string | null;
          foto_nota?: string | null;
          id?: string;
          id_sekolah?: string;
          kategori?: string;
          keterangan?: string | null;
          nama_pihak?: string | null;
          nominal_keluar?: number;
          petugas?: string | null;
          status_approval?: string;
          sub_kategori?: string | null;
          sumber_dana?: string | null;
          tahun_ajaran?: string;
          unit_kerja?: string | null;
          waktu?: string;
        };
        Relationships: [];
      };
      /**
       * `id_rapbs` is required but has no foreign key, and the line's names are stored as text. An
       * entry can thus be read without the budget line it mentions, and looking that line up may
       * find nothing.
       */
      log_revisi_anggaran: {
        Row: {
          alasan_revisi: string | null;
          id: string;
          id_rapbs: string;
          id_sekolah: string;
          kategori_utama: string | null;
          /**
           * Stored as the full new amount, not as a difference, with the old amount beside it. A
           * revision from 5,000,000 to 6,500,000 is shown as +1,500,000 by subtracting
           * `nominal_lama`; adding up `nominal_baru` over several revisions would count the budget
           * repeatedly.
           */
          nominal_baru: number;
          nominal_lama: number;
          petugas: string | null;
          sub_kategori: string | null;
          sumber_dana: string | null;
          tahun_ajaran: string;
          unit_kerja: string | null;
          waktu: string;
        };
        Insert: {
          alasan_revisi?: string | null;
          id?: string;
          id_rapbs: string;
          id_sekolah: string;
          kategori_utama?: string | null;
          nominal_baru: number;
          nominal_lama: number;
          petugas?: string | null;
          sub_kategori?: string | null;
          sumber_dana?: string | null;
          tahun_ajaran: string;
          unit_kerja?: string | null;
          waktu?: string;
        };
        Update: {
          alasan_revisi?: string | null;
          id?: string;
          id_rapbs?: string;
          id_sekolah?: string;
          kategori_utama?: string | null;
          nominal_baru?: number;
          nominal_lama?: number;
          petugas?: string | null;
          sub_kategori?: string | null;
          sumber_dana?: string | null;
          tahun_ajaran?: string;
          unit_kerja?: string | null;
          waktu?: string;
        };
        Relationships: [];
      };
      /**
       * No id column. The four values an insert must bring, school, `nis`, `sesi` and `tanggal`,
       * are what a filter has to use to reach a single record; leaving out `sesi` would touch the
       * whole day of that student.
       */
      log_sholat: {
        Row: {
          id_sekolah: string;
          jam_scan: string | null;
          kelas: string | null;
          nama_siswa: string | null;
          nis: string;
          petugas: string | null;
          sesi: string;
          status: string | null;
          tanggal: string;
          updated_at: string;
        };
        Insert: {
          id_sekolah: string;
          jam_scan?: string | null;
          kelas?: string | null;
          nama_siswa?: string | null;
          nis: string;
          petugas?: string | null;
          sesi: string;
          status?: string | null;
          tanggal: string;
          updated_at?: string;
        };
        Update: {
          id_sekolah?: string;
          jam_scan?: string | null;
          kelas?: string | null;
          nama_siswa?: string | null;
          nis?: string;
          petugas?: string | null;
          sesi?: string;
          status?: string | null;
          tanggal?: string;
          updated_at?: string;
        };
        Relationships: [];
      };
      /**
       * An entry for display, with icon, colours and text stored in the row. Besides `id_sekolah`
       * nothing is required, so an empty entry compiles. `waktu` is nullable text, and
       * `created_at` is the dependable column to sort by.
       */
      log_sistem: {
        Row: {
          background: string | null;
          created_at: string;
          id: string;
          id_sekolah: string;
          ikon: string | null;
          teks_aktivitas: string | null;
          waktu: string | null;
          warna_teks: string | null;
        };
        Insert: {
          background?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah: string;
          ikon?: string | null;
          teks_aktivitas?: string | null;
          waktu?: string | null;
          warna_teks?: string | null;
        };
        Update: {
          background?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          ikon?: string | null;
          teks_aktivitas?: string | null;
          waktu?: string | null;
          warna_teks?: string | null;
        };
        Relationships: [];
      };
      /**
       * `jenis` is required beside `nominal`, so an amount has to be read together with its kind.
       * v_saldo_tabungan offers `setor`, `tarik` and `saldo` per student, which saves adding up
       * these rows on the device.
       */
      log_tabungan: {
        Row: {
          created_at: string;
          id: string;
          id_sekolah: string;
          jenis: string;
          kelas: string | null;
          keterangan: string | null;
          nama_siswa: string | null;
          nis: string;
          nominal: number;
          petugas: string | null;
        };
        Insert: {
          created_at?: string;
          id?: string;
          id_sekolah: string;
          jenis: string;
          kelas?: string | null;
          keterangan?: string | null;
          nama_siswa?: string | null;
          nis: string;
          nominal: number;
          petugas?: string | null;
        };
        Update: {
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          jenis?: string;
          kelas?: string | null;
          keterangan?: string | null;
          nama_siswa?: string | null;
          nis?: string;
          nominal?: number;
          petugas?: string | null;
        };
        Relationships: [];
      };
      /**
       * A payment line with two identifiers, `id` and `id_transaksi`. `rincian` is nullable JSON,
       * so a receipt has to be printable without it.
       */
      log_transaksi: {
        Row: {
          asal: string | null;
          bulan_keterangan: string | null;
          dikembalikan: string | null;
          id: string;
          id_sekolah: string;
          id_transaksi: string;
          kategori: string;
          kelas: string | null;
          nama_siswa: string | null;
          nis: string;
          nominal_masuk: number;
          petugas_tu: string | null;
          rincian: Json | null;
          tahun_ajaran: string | null;
          waktu: string;
        };
        Insert: {
          asal?: string | null;
          bulan_keterangan?: string | null;
          dikembalikan?: string | null;
          id?: string;
          id_sekolah: string;
          /**
           * Optional, so the database gives a value when none is sent. When several lines must
           * share one `id_transaksi`, make it first and pass it in each of them; leaving it out
           * gives the caller no say in it.
           */
          id_transaksi?: string;
          kategori: string;
          kelas?: string | null;
          nama_siswa?: string | null;
          nis: string;
          nominal_masuk: number;
          petugas_tu?: string | null;
          rincian?: Json | null;
          tahun_ajaran?: string | null;
          /**
           * Required here, whereas log_pengeluaran, log_pemasukan_luar and log_tutup_kas let the
           * database fill in `waktu`. The time thus comes from the caller, and a device whose
           * clock is off would record a wrong moment unless it is corrected first.
           */
          waktu: string;
        };
        Update: {
          asal?: string | null;
          bulan_keterangan?: string | null;
          dikembalikan?: string | null;
          id?: string;
          id_sekolah?: string;
          id_transaksi?: string;
          kategori?: string;
          kelas?: string | null;
          nama_siswa?: string | null;
          nis?: string;
          nominal_masuk?: number;
          petugas_tu?: string | null;
          rincian?: Json | null;
          tahun_ajaran?: string | null;
          waktu?: string;
        };
        Relationships: [];
      };
      /**
       * A cash count: the counted amount, the amount by the books and the difference are three
       * required numbers. The difference is not typed as computed, so the writer works it out and
       * has to use the same sign convention throughout.
       */
      log_tutup_kas: {
        Row: {
          id: string;
          id_sekolah: string;
          kas_fisik: number;
          keterangan: string | null;
          petugas: string | null;
          saldo_sistem: number;
          selisih: number;
          tahun_ajaran: string;
          waktu: string;
        };
        Insert: {
          id?: string;
          id_sekolah: string;
          kas_fisik: number;
          keterangan?: string | null;
          petugas?: string | null;
          saldo_sistem: number;
          selisih: number;
          tahun_ajaran: string;
          waktu?: string;
        };
        Update: {
          id?: string;
          id_sekolah?: string;
          kas_fisik?: number;
          keterangan?: string | null;
          petugas?: string | null;
          saldo_sistem?: number;
          selisih?: number;
          tahun_ajaran?: string;
          waktu?: string;
        };
        Relationships: [];
      };
      /**
       * The catalogue of rules. pelanggaran has its own `kategori`, `tipe` and `poin` and no id
       * pointing here, so changing the points of a rule does not reach records through any
       * declared link.
       */
      master_tatib: {
        Row: {
          id: string;
          id_sekolah: string;
          jenis_pelanggaran: string;
          kategori: string | null;
          poin: number;
          tipe: string | null;
        };
        Insert: {
          id?: string;
          id_sekolah: string;
          jenis_pelanggaran: string;
          kategori?: string | null;
          poin?: number;
          tipe?: string | null;
        };
        Update: {
          id?: string;
          id_sekolah?: string;
          jenis_pelanggaran?: string;
          kategori?: string | null;
          poin?: number;
          tipe?: string | null;
        };
        Relationships: [];
      };
      /**
       * A text digest with its figures in `metrik` and `action_items`, both nullable JSON. `tipe`
       * and `tanggal` must be given, while `periode` has a default; pass it explicitly when the
       * digest covers something other than that default.
       */
      nelo_ai_digest: {
        Row: {
          action_items: Json | null;
          headline: string | null;
          id: string;
          id_sekolah: string;
          metrik: Json | null;
          periode: string;
          ringkasan_narasi: string | null;
          status_mood: string | null;
          tanggal: string;
          target_kelas: string | null;
          tipe: string;
          updated_at: string;
        };
        Insert: {
          action_items?: Json | null;
          headline?: string | null;
          id?: string;
          id_sekolah: string;
          metrik?: Json | null;
          periode?: string;
          ringkasan_narasi?: string | null;
          status_mood?: string | null;
          tanggal: string;
          target_kelas?: string | null;
          tipe: string;
          updated_at?: string;
        };
        Update: {
          action_items?: Json | null;
          headline?: string | null;
          id?: string;
          id_sekolah?: string;
          metrik?: Json | null;
          periode?: string;
          ringkasan_narasi?: string | null;
          status_mood?: string | null;
          tanggal?: string;
          target_kelas?: string | null;
          tipe?: string;
          updated_at?: string;
        };
        Relationships: [];
      };
      /**
       * Two texts come with a read-only key each: `jenis` with `kunci_jenis` and `mapel` with
       * `kunci_mapel`. Writers send the texts; comparisons should use the keys. Unlike
       * `kunci_mapel`, `kunci_jenis` is an ordinary string to the compiler.
       */
      nilai: {
        Row: {
          created_at: string;
          id: string;
          id_sekolah: string;
          jenis: string | null;
          kelas: string | null;
          kunci_jenis: string | null;
          kunci_mapel: SubjectKey | null;
          mapel: string | null;
          nama: string | null;
          nama_guru: string | null;
          nis: string | null;
          semester: string | null;
          /**
           * Null means no score and must not count as zero. For 80, null and 70 the average of the
           * scores present is 150 / 2 = 75, whereas reading null as 0 would give 150 / 3 = 50.
           */
          skor: number | null;
          tahun_ajaran: string | null;
          tanggal: string | null;
          updated_at: string;
        };
        Insert: {
          created_at?: string;
          id?: string;
          id_sekolah: string;
          jenis?: string | null;
          kelas?: string | null;
          mapel?: string | null;
          nama?: string | null;
          nama_guru?: string | null;
          nis?: string | null;
          semester?: string | null;
          skor?: number | null;
          tahun_ajaran?: string | null;
          tanggal?: string | null;
          updated_at?: string;
        };
        /**
         * Neither key can be sent, so renaming a grade's `jenis` or `mapel` leaves any copy of the
         * old keys in memory out of date until the row is read again.
         */
        Update: {
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          jenis?: string | null;
          kelas?: string | null;
          mapel?: string | null;
          nama?: string | null;
          nama_guru?: string | null;
          nis?: string | null;
          semester?: string | null;
          skor?: number | null;
          tahun_ajaran?: string | null;
          tanggal?: string | null;
          updated_at?: string;
        };
        Relationships: [];
      };
      /**
       * A count for a module, with a role and a user as possible targets. Both targets are
       * nullable and may be set together as far as the types go, so a reader should state which of
       * them takes precedence.
       */
      notifikasi_modul: {
        Row: {
          id: string;
          id_sekolah: string;
          jumlah: number;
          modul_id: string;
          role_target: string | null;
          username_target: string | null;
        };
        Insert: {
          id?: string;
          id_sekolah: string;
          jumlah?: number;
          modul_id: string;
          role_target?: string | null;
          username_target?: string | null;
        };
        Update: {
          id?: string;
          id_sekolah?: string;
          jumlah?: number;
          modul_id?: string;
          role_target?: string | null;
          username_target?: string | null;
        };
        Relationships: [];
      };
      /**
       * A grade for one student, one project and one `dimensi`, without an id. An upsert has to
       * name the columns that make a row unique, and the six required fields are the candidates
       * the type shows.
       */
      p5_nilai: {
        Row: {
          capaian: string | null;
          /**
           * JSON that stands beside the plain `capaian`. Both are nullable and written separately,
           * so a change to one does not bring the other along.
           */
          capaian_detail: Json | null;
          catatan: string | null;
          dimensi: string;
          id_sekolah: string;
          nis: string;
          projek_id: string;
          semester: string;
          tahun_ajaran: string;
          updated_at: string | null;
          updated_by: string | null;
        };
        Insert: {
          capaian?: string | null;
          capaian_detail?: Json | null;
          catatan?: string | null;
          dimensi: string;
          id_sekolah: string;
          nis: string;
          projek_id: string;
          semester: string;
          tahun_ajaran: string;
          updated_at?: string | null;
          updated_by?: string | null;
        };
        Update: {
          capaian?: string | null;
          capaian_detail?: Json | null;
          catatan?: string | null;
          dimensi?: string;
          id_sekolah?: string;
          nis?: string;
          projek_id?: string;
          semester?: string;
          tahun_ajaran?: string;
          updated_at?: string | null;
          updated_by?: string | null;
        };
        /**
         * The project gives the grade its name and its targets. Several grades share a project, so
         * from p5_projek they come as an array.
         */
        Relationships: [{
          foreignKeyName: "p5_nilai_projek_id_fkey";
          columns: ["projek_id"];
          isOneToOne: false;
          referencedRelation: "p5_projek";
          referencedColumns: ["id"];
        },];
      };
      /**
       * `kelas_target` must be given, `target_elemen` falls back to a default and `target_ppra`
       * may be null. All three are Json, so the compiler checks neither that the classes are a
       * list nor that the elements have a certain form.
       */
      p5_projek: {
        Row: {
          created_at: string;
          deskripsi: string | null;
          id: string;
          id_sekolah: string;
          kelas_target: Json;
          nama_projek: string;
          semester: string;
          tahun_ajaran: string;
          target_elemen: Json;
          target_ppra: Json | null;
          tema: string | null;
          updated_at: string | null;
        };
        Insert: {
          created_at?: string;
          deskripsi?: string | null;
          id?: string;
          id_sekolah: string;
          kelas_target: Json;
          nama_projek: string;
          semester: string;
          tahun_ajaran: string;
          target_elemen?: Json;
          target_ppra?: Json | null;
          tema?: string | null;
          updated_at?: string | null;
        };
        Update: {
          created_at?: string;
          deskripsi?: string | null;
          id?: string;
          id_sekolah?: string;
          kelas_target?: Json;
          nama_projek?: string;
          semester?: string;
          tahun_ajaran?: string;
          target_elemen?: Json;
          target_ppra?: Json | null;
          tema?: string | null;
          updated_at?: string | null;
        };
        Relationships: [];
      };
      /**
       * Has no `nis`. The student is known by name and class alone, so two students with the same
       * name in one class cannot be told apart from this row.
       */
      panggilan_siswa: {
        Row: {
          alasan_panggilan: string | null;
          guru_target: string | null;
          /**
           * A number assigned by the database when omitted, as in jadwal_master. Most other tables
           * use string ids, so helpers written for those do not accept it.
           */
          id: number;
          id_sekolah: string;
          kelas: string | null;
          nama_siswa: string | null;
          status: string;
          tanggal: string;
          waktu: string | null;
        };
        Insert: {
          alasan_panggilan?: string | null;
          guru_target?: string | null;
          id?: number;
          id_sekolah: string;
          kelas?: string | null;
          nama_siswa?: string | null;
          status?: string;
          tanggal: string;
          waktu?: string | null;
        };
        Update: {
          alasan_panggilan?: string | null;
          guru_target?: string | null;
          id?: number;
          id_sekolah?: string;
          kelas?: string | null;
          nama_siswa?: string | null;
          status?: string;
          tanggal?: string;
          waktu?: string | null;
        };
        Relationships: [];
      };
      /**
       * One row names a school and a `provider`; both have to be given. `is_active` and `has_keys`
       * are separate switches, so a check whether payment can be offered should look at both.
       */
      payment_config: {
        Row: {
          /**
           * Tells whether keys exist and contains none itself. No column of this table holds a
           * key, so a client that reads it learns the yes or no only.
           */
          has_keys: boolean;
          id_sekolah: string;
          is_active: boolean;
          mode: string;
          provider: string;
        };
        Insert: {
          has_keys?: boolean;
          id_sekolah: string;
          is_active?: boolean;
          mode?: string;
          provider: string;
        };
        Update: {
          has_keys?: boolean;
          id_sekolah?: string;
          is_active?: boolean;
          mode?: string;
          provider?: string;
        };
        Relationships: [];
      };
      /**
       * Staff and login are separate: a person may exist without an account, since `username_akun`
       * is nullable. `id` identifies the person, while `username_akun` merely leads to akun.
       */
      pegawai: {
        Row: {
          alamat: string | null;
          id: string;
          id_sekolah: string;
          is_pinned: boolean;
          jabatan_struktural: string | null;
          jenis_ptk: string | null;
          jk: string | null;
          mata_pelajaran: string | null;
          nama: string;
          /**
           * Nullable here but required in tarif_gaji, which refers to people by it and has no
           * foreign key. A person without it cannot be matched with a salary row, and changing it
           * breaks a match that was there.
           */
          nip_nik: string | null;
          no_hp: string | null;
          /**
           * Three-state again: null is neither active nor inactive. A filter for `true` leaves the
           * nulls out, and one for "not false" has to include them expressly, because a comparison
           * with null is not true in SQL.
           */
          status_aktif: boolean | null;
          status_pegawai: string | null;
          tanggal_lahir: string | null;
          tanggal_masuk: string | null;
          tempat_lahir: string | null;
          ttd_url: string | null;
          username_akun: string | null;
        };
        Insert: {
          alamat?: string | null;
          id?: string;
          id_sekolah: string;
          is_pinned?: boolean;
          jabatan_struktural?: string | null;
          jenis_ptk?: string | null;
          jk?: string | null;
          mata_pelajaran?: string | null;
          nama: string;
          nip_nik?: string | null;
          no_hp?: string | null;
          status_aktif?: boolean | null;
          status_pegawai?: string | null;
          tanggal_lahir?: string | null;
          tanggal_masuk?: string | null;
          tempat_lahir?: string | null;
          ttd_url?: string | null;
          username_akun?: string | null;
        };
        Update: {
          alamat?: string | null;
          id?: string;
          id_sekolah?: string;
          is_pinned?: boolean;
          jabatan_struktural?: string | null;
          jenis_ptk?: string | null;
          jk?: string | null;
          mata_pelajaran?: string | null;
          nama?: string;
          nip_nik?: string | null;
          no_hp?: string | null;
          status_aktif?: boolean | null;
          status_pegawai?: string | null;
          tanggal_lahir?: string | null;
          tanggal_masuk?: string | null;
          tempat_lahir?: string | null;
          ttd_url?: string | null;
          username_akun?: string | null;
        };
        /**
         * The only foreign key in this contract that leads to akun. Since it is not one-to-one,
         * the types allow several staff rows with one username, and an embed from akun gives an
         * array of pegawai.
         */
        Relationships: [{
          foreignKeyName: "pegawai_username_akun_fkey";
          columns: ["username_akun"];
          isOneToOne: false;
          referencedRelation: "akun";
          referencedColumns: ["username"];
        },];
      };
      /**
       * Stores the wording, category and points at the time of writing. `nis` is nullable, so
       * grouping by student has to set aside the rows that have none.
       */
      pelanggaran: {
        Row: {
          bentuk_pelanggaran: string | null;
          created_at: string;
          foto: string | null;
          id: string;
          id_sekolah: string;
          kategori: string | null;
          kelas: string | null;
          nama_siswa: string | null;
          nis: string | null;
          pelapor: string | null;
          /**
           * Never null, so points can be added without a fallback. `tipe` stands beside it as
           * nullable text, and a total that mixes different kinds should look at that column
           * first.
           */
          poin: number;
          semester: string | null;
          tahun_ajaran: string | null;
          tanggal: string;
          tindak_lanjut: string | null;
          tipe: string | null;
        };
        Insert: {
          bentuk_pelanggaran?: string | null;
          created_at?: string;
          foto?: string | null;
          id?: string;
          id_sekolah: string;
          kategori?: string | null;
          kelas?: string | null;
          nama_siswa?: string | null;
          nis?: string | null;
          pelapor?: string | null;
          poin?: number;
          semester?: string | null;
          tahun_ajaran?: string | null;
          tanggal: string;
          tindak_lanjut?: string | null;
          tipe?: string | null;
        };
        Update: {
          bentuk_pelanggaran?: string | null;
          created_at?: string;
          foto?: string | null;
          id?: string;
          id_sekolah?: string;
          kategori?: string | null;
          kelas?: string | null;
          nama_siswa?: string | null;
          nis?: string | null;
          pelapor?: string | null;
          poin?: number;
          semester?: string | null;
          tahun_ajaran?: string | null;
          tanggal?: string;
          tindak_lanjut?: string | null;
          tipe?: string | null;
        };
        Relationships: [];
      };
      /**
       * School-wide salary components, one set for earnings and one for deductions, both non-null
       * JSON with defaults. tarif_gaji holds `komponen_` columns per person in the same untyped
       * way, so a change of form has to be made in both and in their readers.
       */
      pengaturan_gaji: {
        Row: {
          id_sekolah: string;
          master_pendapatan: Json;
          master_potongan: Json;
          updated_at: string | null;
        };
        Insert: {
          id_sekolah: string;
          master_pendapatan?: Json;
          master_potongan?: Json;
          updated_at?: string | null;
        };
        Update: {
          id_sekolah?: string;
          master_pendapatan?: Json;
          master_potongan?: Json;
          updated_at?: string | null;
        };
        Relationships: [];
      };
      pengumuman: {
        Row: {
          created_at: string;
          id: string;
          id_sekolah: string;
          /**
           * The three audience flags are independent, so an announcement may be for several groups
           * at once or, with all three false, for none. Each reader should filter by its own flag
           * rather than look for a single target value.
           */
          is_for_guru: boolean;
          is_for_ortu: boolean;
          is_for_siswa: boolean;
          isi: string;
          judul: string;
          link_url: string | null;
          pembuat_id: string | null;
          pembuat_nama: string | null;
          status: string;
          target_level: string | null;
          updated_at: string;
        };
        Insert: {
          created_at?: string;
          id?: string;
          id_sekolah: string;
          is_for_guru?: boolean;
          is_for_ortu?: boolean;
          is_for_siswa?: boolean;
          isi: string;
          judul: string;
          link_url?: string | null;
          pembuat_id?: string | null;
          pembuat_nama?: string | null;
          status?: string;
          target_level?: string | null;
          updated_at?: string;
        };
        Update: {
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          is_for_guru?: boolean;
          is_for_ortu?: boolean;
          is_for_siswa?: boolean;
          isi?: string;
          judul?: string;
          link_url?: string | null;
          pembuat_id?: string | null;
          pembuat_nama?: string | null;
          status?: string;
          target_level?: string | null;
          updated_at?: string;
        };
        Relationships: [];
      };
      /**
       * A school period, known by school, `tahun_ajaran` and `semester`, with no id. Its stages
       * are kept as nullable timestamps, so a null means that the step has no recorded time.
       */
      periode_sekolah: {
        Row: {
          aktif_sejak: string | null;
          dibersihkan_pada: string | null;
          /**
           * An array that can itself be null, unlike `lunas` in kartu_tagihan. Guard with `?? []`
           * before reading its length or its last item, and treat an empty array and null alike
           * unless the difference matters.
           */
          dipilih_pada: string[] | null;
          ditutup_pada: string | null;
          id_sekolah: string;
          kurikulum: string | null;
          semester: string;
          tahun_ajaran: string;
        };
        Insert: {
          aktif_sejak?: string | null;
          dibersihkan_pada?: string | null;
          dipilih_pada?: string[] | null;
          ditutup_pada?: string | null;
          id_sekolah: string;
          kurikulum?: string | null;
          semester: string;
          tahun_ajaran: string;
        };
        Update: {
          aktif_sejak?: string | null;
          dibersihkan_pada?: string | null;
          dipilih_pada?: string[] | null;
          ditutup_pada?: string | null;
          id_sekolah?: string;
          kurikulum?: string | null;
          semester?: string;
          tahun_ajaran?: string;
        };
        Relationships: [{
          foreignKeyName: "periode_sekolah_id_sekolah_fkey";
          columns: ["id_sekolah"];
          /**
           * False, in contrast to config: a school has many periods but one config row. An embed
           * from sekolah gives an array here, and the current period has to be picked out of it.
           */
          isOneToOne: false;
          referencedRelation: "sekolah";
          referencedColumns: ["id_sekolah"];
        },];
      };
      /**
       * An invoice with its amount split up in `allocations`. Both `amount_pokok` and
       * `total_bayar` must be given, so the caller works out the total; the types do not check
       * that it agrees with the amount or with `kode_unik`.
       */
      qris_mandiri_invoices: {
        Row: {
          allocations: Json;
          amount_pokok: number;
          bukti_url: string | null;
          catatan_bendahara: string | null;
          catatan_ortu: string | null;
          created_at: string;
          id: string;
          id_sekolah: string;
          kelas: string | null;
          /**
           * Nullable, matching the switch `use_unique_code` in qris_mandiri_settings. Use a null
           * check before adding it to anything, as a number plus null is refused by the compiler
           * under strict checks.
           */
          kode_unik: number | null;
          nama_siswa: string | null;
          nis: string;
          paid_at: string | null;
          /**
           * Required on insert and separate from `id`, which the database can fill in. The caller
           * has to supply it, and the type says nothing about two invoices having the same one.
           */
          reference: string;
          status: string;
          submitted_at: string | null;
          total_bayar: number;
          verified_by: string | null;
        };
        Insert: {
          allocations?: Json;
          amount_pokok: number;
          bukti_url?: string | null;
          catatan_bendahara?: string | null;
          catatan_ortu?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah: string;
          kelas?: string | null;
          kode_unik?: number | null;
          nama_siswa?: string | null;
          nis: string;
          paid_at?: string | null;
          reference: string;
          status?: string;
          submitted_at?: string | null;
          total_bayar: number;
          verified_by?: string | null;
        };
        Update: {
          allocations?: Json;
          amount_pokok?: number;
          bukti_url?: string | null;
          catatan_bendahara?: string | null;
          catatan_ortu?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          kelas?: string | null;
          kode_unik?: number | null;
          nama_siswa?: string | null;
          nis?: string;
          paid_at?: string | null;
          reference?: string;
          status?: string;
          submitted_at?: string | null;
          total_bayar?: number;
          verified_by?: string | null;
        };
        Relationships: [];
      };
      /**
       * One set per school as far as its columns tell, as `id_sekolah` is the only required value.
       * `is_active` can be true while `static_payload` is null, so check both before showing a
       * code.
       */
      qris_mandiri_settings: {
        Row: {
          expiry_minutes: number;
          id_sekolah: string;
          is_active: boolean;
          static_payload: string | null;
          use_unique_code: boolean;
        };
        Insert: {
          expiry_minutes?: number;
          id_sekolah: string;
          is_active?: boolean;
          static_payload?: string | null;
          use_unique_code?: boolean;
        };
        Update: {
          expiry_minutes?: number;
          id_sekolah?: string;
          is_active?: boolean;
          static_payload?: string | null;
          use_unique_code?: boolean;
        };
        Relationships: [];
      };
      /**
       * A budget line. The names in `kategori_utama`, `sub_kategori`, `sumber_dana` and
       * `unit_kerja` are text, and three of these may be null, so matching by value has to compare
       * null with null deliberately; in SQL plain equality does not do so.
       */
      rapbs: {
        Row: {
          anggaran: number;
          id: string;
          id_sekolah: string;
          kategori_utama: string;
          kode_rekening: string | null;
          sub_kategori: string | null;
          sumber_dana: string | null;
          tahun_ajaran: string;
          unit_kerja: string | null;
        };
        Insert: {
          anggaran: number;
          id?: string;
          id_sekolah: string;
          kategori_utama: string;
          kode_rekening?: string | null;
          sub_kategori?: string | null;
          sumber_dana?: string | null;
          tahun_ajaran: string;
          unit_kerja?: string | null;
        };
        Update: {
          anggaran?: number;
          id?: string;
          id_sekolah?: string;
          kategori_utama?: string;
          kode_rekening?: string | null;
          sub_kategori?: string | null;
          sumber_dana?: string | null;
          tahun_ajaran?: string;
          unit_kerja?: string | null;
        };
        Relationships: [];
      };
      /**
       * A snapshot of a report for one student and period, with the class under `kelas_saat_itu`.
       * It is separate from siswa.kelas, so a student who has moved on keeps the class recorded
       * here.
       */
      rekap_rapor_semester: {
        Row: {
          detail_mapel: Json;
          dicetak_oleh: string | null;
          id_sekolah: string;
          kelas_saat_itu: string | null;
          nama_siswa: string | null;
          nis: string;
          /**
           * Never null, with a default on insert. An average that was left out therefore cannot be
           * recognised by a null check; writers should send it together with `detail_mapel`, so
           * that the two describe the same grades.
           */
          rata_rata: number;
          semester: string;
          tahun_ajaran: string;
        };
        Insert: {
          detail_mapel?: Json;
          dicetak_oleh?: string | null;
          id_sekolah: string;
          kelas_saat_itu?: string | null;
          nama_siswa?: string | null;
          nis: string;
          rata_rata?: number;
          semester: string;
          tahun_ajaran: string;
        };
        Update: {
          detail_mapel?: Json;
          dicetak_oleh?: string | null;
          id_sekolah?: string;
          kelas_saat_itu?: string | null;
          nama_siswa?: string | null;
          nis?: string;
          rata_rata?: number;
          semester?: string;
          tahun_ajaran?: string;
        };
        Relationships: [];
      };
      /**
       * Its key is the required `id_sekolah`, which the caller chooses, as no default is offered.
       * Just config and periode_sekolah declare a foreign key to it; the other tables carry the
       * value without a link that an embed could use.
       */
      sekolah: {
        Row: {
          alamat: string | null;
          app_logo: string | null;
          email: string | null;
          id_sekolah: string;
          kabupaten: string | null;
          kota: string | null;
          nama_sekolah: string;
          telepon: string | null;
          website: string | null;
          white_label: Json | null;
        };
        Insert: {
          alamat?: string | null;
          app_logo?: string | null;
          email?: string | null;
          id_sekolah: string;
          kabupaten?: string | null;
          kota?: string | null;
          nama_sekolah: string;
          telepon?: string | null;
          website?: string | null;
          white_label?: Json | null;
        };
        Update: {
          alamat?: string | null;
          app_logo?: string | null;
          email?: string | null;
          id_sekolah?: string;
          kabupaten?: string | null;
          kota?: string | null;
          nama_sekolah?: string;
          telepon?: string | null;
          website?: string | null;
          white_label?: Json | null;
        };
        Relationships: [];
      };
      /**
       * A range of verses with both ends nullable, so a length can be worked out only when both
       * are there. `nilai` is text here, not a number as `skor` is in the nilai table, and the two
       * cannot be averaged together.
       */
      setoran_hafalan: {
        Row: {
          ayat_akhir: number | null;
          ayat_mulai: number | null;
          catatan: string | null;
          created_at: string;
          id: string;
          id_sekolah: string;
          jam_setor: string | null;
          jenis_setoran: string | null;
          kelas: string | null;
          nama_siswa: string | null;
          nilai: string | null;
          nis: string;
          penguji: string | null;
          surah: string | null;
          tanggal: string;
        };
        Insert: {
          ayat_akhir?: number | null;
          ayat_mulai?: number | null;
          catatan?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah: string;
          jam_setor?: string | null;
          jenis_setoran?: string | null;
          kelas?: string | null;
          nama_siswa?: string | null;
          nilai?: string | null;
          nis: string;
          penguji?: string | null;
          surah?: string | null;
          tanggal: string;
        };
        Update: {
          ayat_akhir?: number | null;
          ayat_mulai?: number | null;
          catatan?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          jam_setor?: string | null;
          jenis_setoran?: string | null;
          kelas?: string | null;
          nama_siswa?: string | null;
          nilai?: string | null;
          nis?: string;
          penguji?: string | null;
          surah?: string | null;
          tanggal?: string;
        };
        Relationships: [];
      };
      /**
       * The master record of a student. Two identifiers stand side by side: `id`, filled in by the
       * database, and `nis`, which the caller gives and which most student tables repeat. No
       * foreign key protects those copies, so a changed `nis` has to be carried over on purpose.
       */
      siswa: {
        Row: {
          agama: string | null;
          alamat: string | null;
          alasan_mutasi: string | null;
          /**
           * Untyped JSON inside the student row. Lists that do not need it should select their
           * columns by name, since a plain select of everything fetches the archive for each
           * student.
           */
          arsip_akademik: Json | null;
          /**
           * The three `berkas_` columns may be null besides true and false. A list of missing
           * papers should state whether null counts as missing; `!value` counts it as such.
           */
          berkas_akta: boolean | null;
          berkas_ijazah: boolean | null;
          berkas_kk: boolean | null;
          foto: string | null;
          id: string;
          id_sekolah: string;
          jk: string | null;
          kelas: string | null;
          nama: string;
          nama_ayah: string | null;
          nama_ibu: string | null;
          nis: string;
          nisn: string | null;
          /**
           * `no_hp`, `no_telp` and `wa_ortu` are nullable one by one. Whoever needs a number to
           * reach has to try them in a fixed order and be ready to find none.
           */
          no_hp: string | null;
          no_telp: string | null;
          pekerjaan_ayah: string | null;
          pekerjaan_ibu: string | null;
          sekolah_asal: string | null;
          sekolah_tujuan: string | null;
          /**
           * Non-null with a default, while `kelas` may be null. A student can thus have a status
           * and no class, and a grouping by class needs a place for that.
           */
          status: string;
          tanggal_lahir: string | null;
          tempat_lahir: string | null;
          tgl_masuk: string | null;
          tgl_mutasi: string | null;
          wa_ortu: string | null;
        };
        Insert: {
          agama?: string | null;
          alamat?: string | null;
          alasan_mutasi?: string | null;
          arsip_akademik?: Json | null;
          berkas_akta?: boolean | null;
          berkas_ijazah?: boolean | null;
          berkas_kk?: boolean | null;
          foto?: string | null;
          id?: string;
          id_sekolah: string;
          jk?: string | null;
          kelas?: string | null;
          nama: string;
          nama_ayah?: string | null;
          nama_ibu?: string | null;
          nis: string;
          nisn?: string | null;
          no_hp?: string | null;
          no_telp?: string | null;
          pekerjaan_ayah?: string | null;
          pekerjaan_ibu?: string | null;
          sekolah_asal?: string | null;
          sekolah_tujuan?: string | null;
          status?: string;
          tanggal_lahir?: string | null;
          tempat_lahir?: string | null;
          tgl_masuk?: string | null;
          tgl_mutasi?: string | null;
          wa_ortu?: string | null;
        };
        Update: {
          agama?: string | null;
          alamat?: string | null;
          alasan_mutasi?: string | null;
          arsip_akademik?: Json | null;
          berkas_akta?: boolean | null;
          berkas_ijazah?: boolean | null;
          berkas_kk?: boolean | null;
          foto?: string | null;
          id?: string;
          id_sekolah?: string;
          jk?: string | null;
          kelas?: string | null;
          nama?: string;
          nama_ayah?: string | null;
          nama_ibu?: string | null;
          nis?: string;
          nisn?: string | null;
          no_hp?: string | null;
          no_telp?: string | null;
          pekerjaan_ayah?: string | null;
          pekerjaan_ibu?: string | null;
          sekolah_asal?: string | null;
          sekolah_tujuan?: string | null;
          status?: string;
          tanggal_lahir?: string | null;
          tempat_lahir?: string | null;
          tgl_masuk?: string | null;
          tgl_mutasi?: string | null;
          wa_ortu?: string | null;
        };
        Relationships: [];
      };
      /**
       * `nomor_surat` may be null, and `nomor_sama` is a flag that is never null. The file is
       * described by `file_name` and `file_url`, each nullable, so test the URL before offering a
       * download.
       */
      surat: {
        Row: {
          asal_tujuan: string | null;
          created_at: string;
          created_by: string | null;
          file_name: string | null;
          file_url: string | null;
          id: string;
          id_sekolah: string;
          jenis: string | null;
          keterangan: string | null;
          nomor_sama: boolean;
          nomor_surat: string | null;
          perihal: string | null;
          tanggal: string | null;
        };
        Insert: {
          asal_tujuan?: string | null;
          created_at?: string;
          created_by?: string | null;
          file_name?: string | null;
          file_url?: string | null;
          id?: string;
          id_sekolah: string;
          jenis?: string | null;
          keterangan?: string | null;
          nomor_sama?: boolean;
          nomor_surat?: string | null;
          perihal?: string | null;
          tanggal?: string | null;
        };
        Update: {
          asal_tujuan?: string | null;
          created_at?: string;
          created_by?: string | null;
          file_name?: string | null;
          file_url?: string | null;
          id?: string;
          id_sekolah?: string;
          jenis?: string | null;
          keterangan?: string | null;
          nomor_sama?: boolean;
          nomor_surat?: string | null;
          perihal?: string | null;
          tanggal?: string | null;
        };
        Relationships: [];
      };
      /**
       * Salary figures for one `nip_nik`, which is required text and not a foreign key to pegawai.
       * Every amount is non-null with a default, so a sum never meets a null, but an amount that
       * was never entered looks like an ordinary one.
       */
      tarif_gaji: {
        Row: {
          gaji_pokok: number;
          id: string;
          id_sekolah: string;
          komponen_pendapatan: Json;
          komponen_potongan: Json;
          nama_guru: string | null;
          nip_nik: string;
          potongan_bpjs: number;
          potongan_wajib: number;
          sisa_kasbon: number;
          tarif_jtm: number;
        };
        Insert: {
          gaji_pokok?: number;
          id?: string;
          id_sekolah: string;
          komponen_pendapatan?: Json;
          komponen_potongan?: Json;
          nama_guru?: string | null;
          nip_nik: string;
          potongan_bpjs?: number;
          potongan_wajib?: number;
          sisa_kasbon?: number;
          tarif_jtm?: number;
        };
        Update: {
          gaji_pokok?: number;
          id?: string;
          id_sekolah?: string;
          komponen_pendapatan?: Json;
          komponen_potongan?: Json;
          nama_guru?: string | null;
          nip_nik?: string;
          potongan_bpjs?: number;
          potongan_wajib?: number;
          sisa_kasbon?: number;
          tarif_jtm?: number;
        };
        Relationships: [];
      };
      /**
       * A student's state for one assignment, linked to tugas_pr by `tugas_id`. The student is
       * held as `siswa_nis`, and siswa can still be embedded through the function of that name
       * declared under Functions.
       */
      tugas_konfirmasi_ortu: {
        Row: {
          catatan_guru: string | null;
          catatan_ortu: string | null;
          confirmed_at: string | null;
          created_at: string;
          id: string;
          id_sekolah: string;
          /**
           * Separate from `confirmed_at`, as the types do not tie the flag to the time. Set or
           * clear both in one update; otherwise a row may read as confirmed without a time, or the
           * other way round.
           */
          is_confirmed: boolean;
          jenis_nilai: string | null;
          siswa_nis: string;
          skor_nilai: number | null;
          status_guru: string;
          tugas_id: string;
          verified_at: string | null;
        };
        Insert: {
          catatan_guru?: string | null;
          catatan_ortu?: string | null;
          confirmed_at?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah: string;
          is_confirmed?: boolean;
          jenis_nilai?: string | null;
          siswa_nis: string;
          skor_nilai?: number | null;
          status_guru?: string;
          tugas_id: string;
          verified_at?: string | null;
        };
        Update: {
          catatan_guru?: string | null;
          catatan_ortu?: string | null;
          confirmed_at?: string | null;
          created_at?: string;
          id?: string;
          id_sekolah?: string;
          is_confirmed?: boolean;
          jenis_nilai?: string | null;
          siswa_nis?: string;
          skor_nilai?: number | null;
          status_guru?: string;
          tugas_id?: string;
          verified_at?: string | null;
        };
        /**
         * Many of these rows belong to one assignment. From tugas_pr they are embedded as an
         * array, which is empty as long as nobody has a row.
         */
        Relationships: [{
          foreignKeyName: "tugas_konfirmasi_ortu_tugas_id_fkey";
          columns: ["tugas_id"];
          isOneToOne: false;
          referencedRelation: "tugas_pr";
          referencedColumns: ["id"];
        },];
      };
      /**
       * The class is `kelas_id`, a required string, while other tables call theirs `kelas`.
       * `deadline` is nullable, so sorting or testing for overdue work has to treat assignments
       * without one separately.
       */
      tugas_pr: {
        Row: {
          created_at: string;
          deadline: string | null;
          guru_id: string | null;
          guru_nama: string | null;
          id: string;
          id_sekolah: string;
          instruksi_buku: string | null;
          judul: string | null;
          kelas_id: string;
          kunci_mapel: SubjectKey | null;
          mapel: string | null;
        };
        Insert: {
          created_at?: string;
          deadline?: string | null;
          guru_id?: string | null;
          guru_nama?: string | null;
          id?: string;
          id_sekolah: string;
          instruksi_buku?: string | null;
          judul?: string | null;
          kelas_id: string;
          mapel?: string | null;
        };
        Update: {
          created_at?: string;
          deadline?: string | null;
          guru_id?: string | null;
          guru_nama?: string | null;
          id?: string;
          id_sekolah?: string;
          instruksi_buku?: string | null;
          judul?: string | null;
          kelas_id?: string;
          mapel?: string | null;
        };
        Relationships: [];
      };
    };
    /**
     * A view has Row and Relationships but no Insert or Update, so the typed client offers no
     * writes on it; changes go to the tables. Each column is nullable because Postgres does not
     * report view columns as non-null, even where the column underneath is.
     */
    Views: {
      /**
       * Brings incoming and outgoing money into one shape, with `masuk` and `keluar` beside
       * `nominal` and a `jenis_transaksi`. Its key is `id_trx` and not `id`, and it is nullable,
       * so list rendering needs a guard or a fallback key.
       */
      v_bku: {
        Row: {
          asal: string | null;
          foto_nota: string | null;
          id_sekolah: string | null;
          id_trx: string | null;
          jenis_transaksi: string | null;
          kategori: string | null;
          kelas: string | null;
          keluar: number | null;
          keterangan: string | null;
          masuk: number | null;
          nama_kategori: string | null;
          nama_pihak: string | null;
          nama_siswa: string | null;
          nis: string | null;
          nominal: number | null;
          petugas: string | null;
          status_approval: string | null;
          sub_kategori: string | null;
          sumber_dana: string | null;
          tahun_ajaran: string | null;
          unit_kerja: string | null;
          waktu: string | null;
        };
        Relationships: [];
      };
      /**
       * Combines a loan with `kode_inventaris` and `satuan`, which inventaris_aset has and
       * inventaris_peminjaman lacks. The borrower's number and signature are not among its
       * columns; reading those takes the table itself.
       */
      v_peminjaman_ringkas: {
        Row: {
          created_at: string | null;
          id: string | null;
          id_aset: string | null;
          id_sekolah: string | null;
          jumlah: number | null;
          keperluan: string | null;
          kode_inventaris: string | null;
          nama_barang: string | null;
          nama_peminjam: string | null;
          satuan: string | null;
          status: string | null;
          tanggal_kembali_rencana: string | null;
        };
        Relationships: [];
      };
      /**
       * A balance for each student with the totals beside it. The amounts are typed nullable, so
       * give each a fallback before adding them up.
       */
      v_saldo_tabungan: {
        Row: {
          id_sekolah: string | null;
          kelas: string | null;
          nama: string | null;
          nis: string | null;
          saldo: number | null;
          setor: number | null;
          tarik: number | null;
        };
        Relationships: [];
      };
      /**
       * Fewer columns than log_sholat: name, class and `petugas` are absent. Join by `nis` within
       * the school when a name has to be shown.
       */
      v_sholat: {
        Row: {
          id_sekolah: string | null;
          jam_scan: string | null;
          nis: string | null;
          sesi: string | null;
          status: string | null;
          tanggal: string | null;
          updated_at: string | null;
        };
        Relationships: [];
      };
      /**
       * A short form of siswa for lists, without addresses, parents or the archive. `ikut_sholat`
       * is not a column of siswa, so it cannot be changed by an update of that table under this
       * name.
       */
      v_siswa_ringkas: {
        Row: {
          foto: string | null;
          id: string | null;
          id_sekolah: string | null;
          ikut_sholat: boolean | null;
          kelas: string | null;
          nama: string | null;
          nis: string | null;
          status: string | null;
        };
        Relationships: [];
      };
    };
    /**
     * Called by name through the client's `rpc`, with Args as an object keyed by the exact
     * parameter names. An argument marked optional has a default in the database. Fields of a
     * result are typed without null, because Postgres declares no nullability for them, so a value
     * that is nullable in its table may still arrive as null.
     */
    Functions: {
      /**
       * Needs all eleven arguments and returns nothing, not even the id of the new loan. Success
       * shows only in the absence of an error, and showing the request afterwards takes a separate
       * read.
       */
      ajukan_pinjaman_publik: {
        Args: {
          p_id_sekolah: string;
          p_id_aset: string;
          p_jumlah: number;
          p_nama_peminjam: string;
          p_id_peminjam: string;
          p_role_peminjam: string;
          p_keperluan: string;
          p_no_wa: string;
          p_tanggal_pinjam: string;
          p_tanggal_kembali_rencana: string;
          p_tanda_tangan: string;
        };
        Returns: undefined;
      };
      /**
       * Gives an array although it asks for one `p_id`, so take the first item and handle an empty
       * list as no account found.
       */
      akun_pegawai: {
        Args: {
          p_id: string;
        };
        Returns: {
          username: string;
          role: string;
        }[];
      };
      /**
       * Returns whole siswa rows for a given period, typed through the table's own Row so that the
       * two cannot drift apart. Leaving out `p_kelas` uses the database's default instead of a
       * class.
       */
      anggota_kelas: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
          p_kelas?: string;
        };
        Returns: Database["public"]["Tables"]["siswa"]["Row"][];
      };
      /**
       * Demands the school, year and semester, with no defaults, so a call cannot leave the period
       * open. It returns nothing, and lists held in memory have to be loaded again afterwards.
       */
      archive_academic_data_and_wipe: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
        };
        Returns: undefined;
      };
      /**
       * The result is one Json value rather than a typed list, so its form is known only to the
       * code that reads it. Changes to the function's output are not caught by the compiler.
       */
      arsip_nilai: {
        Args: {
          p_id_sekolah: string;
          p_kelas?: string[];
        };
        Returns: Json;
      };
      /**
       * Offers `stok_tersedia` beside `jumlah`. Limit a request by the former, and expect it to be
       * out of date by the time the form is sent, as others may have borrowed in between.
       */
      aset_pinjaman_publik: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          id: string;
          kode_inventaris: string;
          nama_barang: string;
          satuan: string;
          jumlah: number;
          stok_tersedia: number;
        }[];
      };
      awal_sekolah: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: string;
      };
      /**
       * Adds `nama_sekolah` to the permit and leaves out `waktu_pulang`. `waktu_kembali` is typed
       * as string here but is nullable in izin_siswa, so check it before formatting.
       */
      baca_izin_gerbang: {
        Args: {
          p_id: string;
        };
        Returns: {
          id: string;
          id_sekolah: string;
          tanggal: string;
          waktu_keluar: string;
          waktu_kembali: string;
          nis: string;
          nama_siswa: string;
          kelas: string;
          alasan: string;
          kategori_izin: string;
          status: string;
          petugas_piket: string;
          nama_sekolah: string;
        }[];
      };
      /**
       * Answers with a boolean rather than an error, so the caller has to look at the result; a
       * call that went through is not enough to know what it did.
       */
      bebaskan_username: {
        Args: {
          p_username: string;
          p_id_sekolah: string;
          p_nip_nik: string;
        };
        Returns: boolean;
      };
      /**
       * Takes two identifiers, `p_id` and `p_id_aset`. Both are strings, so swapping them
       * compiles; pass them by name from variables that keep them apart.
       */
      catat_kondisi_aset: {
        Args: {
          p_id: string;
          p_id_aset: string;
          p_rusak_ringan: number;
          p_rusak_berat: number;
          p_aksi: string;
          p_catatan: string;
        };
        Returns: undefined;
      };
      /**
       * Writes a move between two sources in a single call. A function call runs in one database
       * transaction, so its writes are kept or undone together, which two separate inserts from
       * the device could not promise.
       */
      catat_mutasi_dompet: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_waktu: string;
          p_asal: string;
          p_tujuan: string;
          p_nominal: number;
          p_catatan: string;
          p_petugas: string;
        };
        Returns: undefined;
      };
      /**
       * Takes a batch in `p_baris` and returns numbers instead of rows. The compiler does not
       * check the fields of the batch, so they have to be kept in line with the function by hand.
       */
      catat_sholat: {
        Args: {
          p_id_sekolah: string;
          p_baris: Json;
          p_ganti: string;
        };
        Returns: number[];
      };
      /**
       * `p_hapus_lama` has no default, so each caller has to say whether the old timetable goes.
       * The number returned is the only feedback; read jadwal_master again to get the new ids.
       */
      ganti_jadwal: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
          p_baris: Json;
          p_hapus_lama: boolean;
        };
        Returns: number;
      };
      ganti_libur_nasional: {
        Args: {
          p_id_sekolah: string;
          p_tahun: number;
          p_baris: Json;
        };
        Returns: number;
      };
      /**
       * `p_lama` and `p_baru` are both strings, and swapping them compiles. Many tables hold `nis`
       * as a plain copy, so anything cached under the old number has to be dropped after the call.
       */
      ganti_nis: {
        Args: {
          p_id_sekolah: string;
          p_lama: string;
          p_baru: string;
        };
        Returns: undefined;
      };
      get_admin_demografi: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          kelas: string;
          l: number;
          p: number;
        }[];
      };
      /**
       * `p_rincian` is optional and `p_kkm_map` is a JSON object made by the caller. The answer is
       * a single Json value whose form may depend on those inputs, so narrow it before use.
       */
      get_cc_akademik_stats: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
          p_kkm_map: Json;
          p_rincian?: boolean;
        };
        Returns: Json;
      };
      /**
       * `count` belongs to a combination of student, subject and status rather than to a student
       * alone. One `nis` can therefore appear in several rows, and a list keyed by `nis` only
       * would have duplicate keys.
       */
      get_guru_absensi_kritis: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
          p_kelas_arr: string[];
        };
        Returns: {
          kelas: string;
          nama: string;
          status: string;
          mapel: string;
          count: number;
          kunci_mapel: SubjectKey;
          nis: string;
        }[];
      };
      /**
       * Takes the same four arguments as get_guru_absensi_kritis and the `p_kkm_map` besides.
       * `skor` is typed as a number, but in nilai it may be null, so do not use it in arithmetic
       * unchecked.
       */
      get_guru_tugas_kosong: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
          p_kelas_arr: string[];
          p_kkm_map: Json;
        };
        Returns: {
          nis: string;
          nama: string;
          kelas: string;
          mapel: string;
          jenis: string;
          skor: number;
          kunci_mapel: SubjectKey;
        }[];
      };
      /**
       * Returns a list of strings, so the answer has to be read and not just the error.
       * `p_terlihat` is Json and `p_dipinjam` a number; both come from what the caller has at
       * hand, so load them shortly before the call.
       */
      hapus_aset: {
        Args: {
          p_id: string;
          p_terlihat: Json;
          p_dipinjam: number;
        };
        Returns: string[];
      };
      /**
       * The table is named by an ordinary string, which means that the compiler accepts names that
       * do not exist. Use literals that occur under Tables, and expect a wrong one to show itself
       * only at run time.
       */
      hapus_beserta: {
        Args: {
          p_tabel: string;
          p_id: string;
          p_jumlah: number;
        };
        Returns: string[];
      };
      /**
       * Has the same arguments and the same result type as nilai_siswa. Calling one in place of
       * the other compiles, and the difference lies wholly inside the untyped `periode`.
       */
      jumlah_nilai: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran?: string;
          p_semester?: string;
          p_nis?: string[];
        };
        Returns: {
          nis: string;
          periode: Json;
        }[];
      };
      /**
       * Gives a single object and not an array, so read `data.total` directly; indexing with 0
       * yields nothing. The filters besides the school may be left out.
       */
      jumlah_tugas: {
        Args: {
          p_id_sekolah: string;
          p_guru?: string;
          p_nama?: string[];
          p_kelas?: string;
          p_mapel?: string;
        };
        Returns: {
          total: number;
          aktif: number;
          paraf: number;
          ditandatangani: number;
          lengkap: number;
        };
      };
      /**
       * Returns complete cards, while kartu_tertinggal returns student numbers alone. The second
       * is enough for a count or a list of names to look up, the first for amounts.
       */
      kartu_terdaftar: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: Database["public"]["Tables"]["kartu_tagihan"]["Row"][];
      };
      kartu_tertinggal: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          nis: string;
        }[];
      };
      /**
       * Shares its five arguments with ringkas_aset. Build one filter object and pass it to both,
       * so that the list and its totals speak of the same items.
       */
      katalog_aset: {
        Args: {
          p_id_sekolah: string;
          p_cari?: string;
          p_kategori?: string;
          p_kondisi?: string;
          p_sumber_dana?: string;
        };
        Returns: Database["public"]["Tables"]["inventaris_aset"]["Row"][];
      };
      /**
       * Returns the class with a count. `kelas` is nullable in siswa although typed as string
       * here, so be ready for a row that has no class name.
       */
      kelas_sekolah: {
        Args: {
          p_id_sekolah: string;
          p_terdaftar?: boolean;
          p_status?: string[];
        };
        Returns: {
          kelas: string;
          jumlah: number;
        }[];
      };
      kembalikan_pinjaman: {
        Args: {
          p_id: string;
          p_kondisi: string;
          p_catatan: string;
        };
        Returns: undefined;
      };
      /**
       * Returns nothing, so cards already on the screen do not change by themselves. Load
       * kartu_tagihan again after it to see what it did.
       */
      lengkapi_kartu_tagihan: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: undefined;
      };
      login_pegawai: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          id: string;
          username: string;
          terpakai: boolean;
          sejak: string;
        }[];
      };
      /**
       * `never` as Args means that the call takes no arguments object at all. The result pairs an
       * old and a new value for each `auth_id`, both as plain strings, so mind the order when
       * copying them.
       */
      login_terdahulu: {
        Args: never;
        Returns: {
          auth_id: string;
          lama: string;
          baru: string;
        }[];
      };
      mapel_kelas: {
        Args: {
          p_id_sekolah: string;
          p_kelas?: string;
          p_tahun_ajaran?: string;
        };
        Returns: {
          kelas: string;
          mapel: string;
          dari_jadwal: boolean;
        }[];
      };
      /**
       * `masa` is an array per student. Look up by `nis`, and give students who are missing from
       * the result an empty list rather than failing on them.
       */
      masa_siswa: {
        Args: {
          p_id_sekolah: string;
          p_mulai?: string;
          p_sampai?: string;
        };
        Returns: {
          nis: string;
          masa: string[];
        }[];
      };
      masuk_kelas: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
          p_kelas: string;
        };
        Returns: {
          nis: string;
          sejak: string;
        }[];
      };
      /**
       * Weights go in as `p_bobot`, which is required even though period and students are
       * optional. The compiler checks neither its keys nor its numbers, so a misnamed weight is
       * noticed only in the result.
       */
      nilai_rapor: {
        Args: {
          p_id_sekolah: string;
          p_bobot: Json;
          p_tahun_ajaran?: string;
          p_semester?: string;
          p_terdaftar?: boolean;
          p_nis?: string[];
        };
        Returns: Json;
      };
      nilai_siswa: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran?: string;
          p_semester?: string;
          p_nis?: string[];
        };
        Returns: {
          nis: string;
          periode: Json;
        }[];
      };
      /**
       * Pairs of old and new student numbers. If one pair leads from A to B and another from B to
       * C, a single lookup of A stops at B, so repeat the lookup until no pair matches and guard
       * against going round in a circle.
       */
      nis_berganti: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          lama: string;
          baru: string;
        }[];
      };
      password_awal: {
        Args: never;
        Returns: string;
      };
      pegawai_tanpa_akun: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          nip_nik: string;
          nama: string;
          mata_pelajaran: string;
        }[];
      };
      pelajaran_tercatat: {
        Args: {
          p_id_sekolah: string;
          p_tanggal: string[];
        };
        Returns: {
          kelas: string;
          mapel: string;
        }[];
      };
      /**
       * Puts the billing period `masa` and `spp_sejak` next to the contact fields. The three phone
       * fields are typed non-null but are nullable in siswa, so test them before making a link
       * from one.
       */
      pembayar: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          nis: string;
          nama: string;
          kelas: string;
          status: string;
          wa_ortu: string;
          no_telp: string;
          no_hp: string;
          masa: string[];
          spp_sejak: string;
        }[];
      };
      perangkat_saya: {
        Args: never;
        Returns: {
          fcm_token: string;
          web_push_sub: string;
        }[];
      };
      /**
       * Points for offences and for rewards come as separate figures beside the counts. Nothing
       * here is a net score; a screen that wants one has to combine them itself and do so the same
       * way everywhere.
       */
      peringkat_tatib: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          nis: string;
          nama: string;
          kelas: string;
          total_telat: number;
          poin_pelanggaran: number;
          poin_penghargaan: number;
          pelanggaran: number;
          penghargaan: number;
          restitusi: number;
        }[];
      };
      /**
       * Both `p_kelas` and `p_status` may be left out, so a call that gives neither compiles. The
       * number returned can be compared with the number of students sent, to notice when they
       * differ.
       */
      pindahkan_siswa: {
        Args: {
          p_id_sekolah: string;
          p_siswa: Json;
          p_kelas?: string;
          p_status?: string;
        };
        Returns: number;
      };
      presensi_awal: {
        Args: {
          p_id_sekolah: string;
          p_username: string;
          p_nama: string;
        };
        Returns: Json;
      };
      /**
       * Gives a flat row for each entry, with `hari` as a string and `pelajaran` as a boolean.
       * presensi_harian uses `hari` for a Json value per student and presensi_siswa uses
       * `pelajaran` likewise, so code for one does not fit the others.
       */
      presensi_hari: {
        Args: {
          p_id_sekolah: string;
          p_dari: string;
          p_sampai: string;
        };
        Returns: {
          hari: string;
          nis: string;
          nama: string;
          kelas: string;
          huruf: string;
          pelajaran: boolean;
        }[];
      };
      /**
       * One row per student with the days gathered in `hari` as Json, which is smaller to send
       * than one row a day. Read it by narrowing, and merge by `nis` when calls for several
       * classes are put together.
       */
      presensi_harian: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester?: string;
          p_kelas?: string;
          p_nis?: string[];
          p_mapel?: string[];
          p_sejak?: string;
        };
        Returns: {
          nis: string;
          hari: Json;
        }[];
      };
      /**
       * Covers a single date, and `mapel` is an array here. Check its length before showing the
       * first subject, since an entry need not have one.
       */
      presensi_sehari: {
        Args: {
          p_id_sekolah: string;
          p_tanggal: string;
        };
        Returns: {
          nis: string;
          nama: string;
          kelas: string;
          status: string;
          mapel: string[];
        }[];
      };
      presensi_siswa: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
          p_nis: string[];
        };
        Returns: {
          nis: string;
          pelajaran: Json;
        }[];
      };
      /**
       * Sends payments, card changes and savings in one call, so they run in one database
       * transaction. Splitting it into separate writes would let a payment be stored while the
       * card stays unpaid after a lost connection. The lists are untyped JSON, and their fields
       * have to match the function by hand.
       */
      proses_pembayaran_kasir_atomik: {
        Args: {
          p_id_sekolah: string;
          p_transaksi_list: Json;
          p_tagihan_updates: Json;
          p_tabungan_list: Json;
        };
        Returns: Json;
      };
      prune_old_audit_logs: {
        Args: never;
        Returns: number;
      };
      /**
       * `siswa` is a number of students here and in tunggakan_spp, not a student record. Add it up
       * over the classes for a total of the school.
       */
      rapor_belum_cetak: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
        };
        Returns: {
          kelas: string;
          siswa: number;
        }[];
      };
      /**
       * Returns nothing but ids and amounts, so the names come from the budget lines already
       * loaded. A line that is missing from the result should be read as zero, not as an error.
       */
      realisasi_rapbs: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
        };
        Returns: {
          id: string;
          nominal: number;
        }[];
      };
      /**
       * Has exactly the type of realisasi_rapbs, so the compiler cannot tell their results apart.
       * Keep them in separate maps, or amounts end up under ids they do not belong to.
       */
      realisasi_revisi: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          id: string;
          nominal: number;
        }[];
      };
      /**
       * Already summed by month, kind, category, source and approval status. To get a monthly
       * total, add the rows up, and choose the statuses first, because each has a row of its own.
       */
      rekap_bku: {
        Args: {
          p_id_sekolah: string;
          p_dari: string;
          p_sampai: string;
        };
        Returns: {
          bulan: string;
          jenis_transaksi: string;
          kategori: string;
          sumber_dana: string;
          status_approval: string;
          jumlah: number;
          nominal: number;
        }[];
      };
      /**
       * `harian` holds the days as Json and `dihitung` a number beside them. Leaving out `p_mulai`
       * and `p_sampai` hands the choice of range to the database, so pass both where the screen
       * names a range.
       */
      rekap_sholat: {
        Args: {
          p_id_sekolah: string;
          p_kelas?: string;
          p_sesi?: string;
          p_mulai?: string;
          p_sampai?: string;
        };
        Returns: {
          nis: string;
          nama_siswa: string;
          kelas: string;
          harian: Json;
          dihitung: number;
        }[];
      };
      reset_user_password: {
        Args: {
          p_username: string;
          p_new_password: string;
        };
        Returns: undefined;
      };
      /**
       * Returns whole log_pengeluaran rows for one budget line, which spares the device from
       * matching the four text columns itself. The rows still include `status_approval`, so a
       * total has to choose which to count.
       */
      rincian_rapbs: {
        Args: {
          p_id_sekolah: string;
          p_id: string;
        };
        Returns: Database["public"]["Tables"]["log_pengeluaran"]["Row"][];
      };
      ringkas_aset: {
        Args: {
          p_id_sekolah: string;
          p_cari?: string;
          p_kategori?: string;
          p_kondisi?: string;
          p_sumber_dana?: string;
        };
        Returns: {
          tempat: string;
          jenis: number;
          unit: number;
          baik: number;
          rusak: number;
        }[];
      };
      /**
       * A single object with the number of entries, both sums and an opening balance. The filters
       * should be the same as those of the list shown beneath, otherwise the totals describe other
       * rows than the ones on the screen.
       */
      ringkas_bku: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran?: string;
          p_sumber_dana?: string;
          p_kategori?: string;
          p_dari?: string;
          p_sampai?: string;
          p_lewati?: number;
        };
        Returns: {
          jumlah: number;
          masuk: number;
          keluar: number;
          saldo_awal: number;
        };
      };
      /**
       * Takes a list of dates and answers per date, so the result can be matched by `tanggal` and
       * not by position. A date without entries may have no row; fall back to zero for it.
       */
      ringkas_presensi: {
        Args: {
          p_id_sekolah: string;
          p_tanggal: string[];
        };
        Returns: {
          tanggal: string;
          hadir: number;
          absen: number;
          kelas: string[];
        }[];
      };
      /**
       * One object for the school, with the daily figures inside `harian` as Json. A sum over
       * v_saldo_tabungan gives balances by student, so use this one where only the totals matter.
       */
      ringkas_tabungan: {
        Args: {
          p_id_sekolah: string;
          p_dari?: string;
          p_sampai?: string;
        };
        Returns: {
          saldo: number;
          penabung: number;
          setor: number;
          tarik: number;
          harian: Json;
        };
      };
      ringkas_tugas: {
        Args: {
          p_id_sekolah: string;
          p_tugas: string[];
        };
        Returns: Json;
      };
      /**
       * Returns an array with the logo under the name `logo`, while the sekolah table calls it
       * `app_logo`. An unknown school can come back as an empty array, so check before reading the
       * first item.
       */
      sekolah_publik: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          nama_sekolah: string;
          logo: string;
        }[];
      };
      simpan_arsip_periode: {
        Args: {
          p_id_sekolah: string;
          p_baris: Json;
        };
        Returns: string[];
      };
      /**
       * Sends changes for one settings column instead of a whole config row, so the caller need
       * not send settings it did not touch. `p_kolom` is an ordinary string that the compiler does
       * not check; the returned Json should be narrowed before it replaces the local copy.
       */
      simpan_pengaturan: {
        Args: {
          p_id_sekolah: string;
          p_kolom: string;
          p_ubah: Json;
          p_gabung?: string[];
        };
        Returns: Json;
      };
      /**
       * Requires a reason in `p_alasan` and gives back complete rapbs rows. Use those in place of
       * the rows sent, since they carry the ids that new lines have received.
       */
      simpan_rapbs: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_baris: Json;
          p_alasan: string;
        };
        Returns: Database["public"]["Tables"]["rapbs"]["Row"][];
      };
      /**
       * A computed relationship and not a function to call by hand: it takes a
       * tugas_konfirmasi_ortu row and lets a select on that table embed its student. The empty
       * argument name stands for an unnamed parameter.
       */
      siswa: {
        Args: { "": Database["public"]["Tables"]["tugas_konfirmasi_ortu"]["Row"] };
        Returns: Database["public"]["Tables"]["siswa"]["Row"][];
        /**
         * Tells the client how to type the embed: from the confirmation to siswa, and one-to-one,
         * so it is a single object even though Returns is written as an array.
         */
        SetofOptions: { from: "tugas_konfirmasi_ortu"; to: "siswa"; isOneToOne: true; isSetofReturn: true };
      };
      siswa_berarsip: {
        Args: {
          p_id_sekolah: string;
          p_nis?: string[];
        };
        Returns: Database["public"]["Tables"]["siswa"]["Row"][];
      };
      /**
       * Three counts for the whole selection, not one row per student. `p_kelas` takes several
       * classes and so does `p_kunci_mapel` for subjects; pass subject keys in the latter, not the
       * subject's display text.
       */
      siswa_tercatat: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
          p_kelas: string[];
          p_kunci_mapel?: string[];
        };
        Returns: {
          siswa: number;
          dinilai: number;
          dipresensi: number;
        }[];
      };
      sorotan_nilai: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
          p_tanggal: string;
        };
        Returns: Json;
      };
      tahun_ajaran_sekolah: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: string[];
      };
      /**
       * Takes no arguments, so nothing from the device says which account is meant. It returns
       * akun rows as an array, and more than one or none has to be handled before going on.
       */
      tautkan_akun: {
        Args: never;
        Returns: Database["public"]["Tables"]["akun"]["Row"][];
      };
      tidak_masuk: {
        Args: {
          p_id_sekolah: string;
          p_tanggal: string;
        };
        Returns: {
          nis: string;
          status: string;
        }[];
      };
      topik_asisten: {
        Args: never;
        Returns: string[];
      };
      tugas_menunggu: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: number;
      };
      /**
       * Already grouped by class, with the number of students and the amount owed. For the
       * students behind a figure another query is needed, as no `nis` is included.
       */
      tunggakan_spp: {
        Args: {
          p_id_sekolah: string;
        };
        Returns: {
          kelas: string;
          siswa: number;
          nominal: number;
        }[];
      };
      /**
       * Takes its changes as one JSON value and gives back complete jadwal_master rows, including
       * the read-only `kunci_mapel`. Put these rows into the local timetable instead of the edited
       * copies, which lack a fresh key.
       */
      ubah_jadwal: {
        Args: {
          p_id_sekolah: string;
          p_ubah: Json;
        };
        Returns: Database["public"]["Tables"]["jadwal_master"]["Row"][];
      };
      /**
       * Returns strings and not rows, so the local student records have to be updated or read
       * again by the caller.
       */
      ubah_siswa: {
        Args: {
          p_id_sekolah: string;
          p_ubah: Json;
        };
        Returns: string[];
      };
      /**
       * Names the class teachers of a given period, while akun has a single `wali_kelas` without
       * any period. For documents of an earlier semester take the answer for that semester, not
       * the value in the account.
       */
      wali_periode: {
        Args: {
          p_id_sekolah: string;
          p_tahun_ajaran: string;
          p_semester: string;
        };
        Returns: {
          kelas: string;
          nama: string;
          nip_nik: string;
          sebutan: string;
        }[];
      };
    };
    /**
     * No Postgres enum is defined, which is why columns such as `status`, `jenis` and `role` are
     * plain strings above. Allowed values have to be kept as unions or constants elsewhere in the
     * code, and the compiler does not check a literal passed to these columns.
     */
    Enums: Record<never, never>;
    /**
     * An empty map as well: no composite type is declared, and structured values travel as Json or
     * as whole table rows. The key stays because the client's generic schema helpers expect each
     * section to be there.
     */
    CompositeTypes: Record<never, never>;
  };
};
