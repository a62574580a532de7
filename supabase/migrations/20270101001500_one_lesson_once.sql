-- Two devices that save a lesson at the same moment both find it free, and every student would count twice: only the
-- database can hold the second one back. Days written with dashes are other screens' rows, which may stand beside it.
delete from absensi later using absensi earlier
where (later.id_sekolah, later.tanggal, later.kelas, later.mapel, later.nis)
    = (earlier.id_sekolah, earlier.tanggal, earlier.kelas, earlier.mapel, earlier.nis)
  and later.tanggal like '__/__/____' and later.nis <> ''
  and (later.created_at, later.id) > (earlier.created_at, earlier.id);

create unique index absensi_sekali_per_pelajaran on absensi (id_sekolah, tanggal, kelas, mapel, nis)
  where tanggal like '__/__/____' and nis <> '';
