/** The words that worship records hold. Notices to parents are made of these alone. */

export const SESSIONS = ['Dhuha', 'Dhuhur', 'Ashar'] as const;

export const ROLL_STATUSES = ['Hadir', 'Terlambat', 'Sakit', 'Udzur', 'Alpha'] as const;
/** A single student is excused under the longer word; both say the same. */
export const PRAYER_STATUSES = [...ROLL_STATUSES, "Udzur Syar'i"] as const;

export const NEW_MEMORISATION = 'Hafalan Baru';
export const MEMORISATION_KINDS = [NEW_MEMORISATION, "Muraja'ah", "Do'a Pendek", 'SSKU'] as const;
/** A prayer or another short text is named by the teacher and has no verses. */
export const hasVerses = (kind: string | null): boolean => kind === NEW_MEMORISATION || kind === "Muraja'ah";
export const MEMORISATION_GRADES = ['Lancar', 'Kurang Lancar', 'Tidak Lancar'] as const;

/** The surahs in the order of the Mushaf. */
export const SURAH_NAMES =
  "Al-Fatihah.Al-Baqarah.Ali 'Imran.An-Nisa'.Al-Ma'idah.Al-An'am.Al-A'raf.Al-Anfal.At-Taubah.Yunus.Hud.Yusuf.Ar-Ra'd.Ibrahim.Al-Hijr.An-Nahl.Al-Isra'.Al-Kahf.Maryam.Ta Ha.Al-Anbiya'.Al-Hajj.Al-Mu'minun.An-Nur.Al-Furqan.Asy-Syu'ara'.An-Naml.Al-Qasas.Al-'Ankabut.Ar-Rum.Luqman.As-Sajdah.Al-Ahzab.Saba'.Fatir.Ya Sin.As-Saffat.Sad.Az-Zumar.Gafir.Fussilat.Asy-Syura.Az-Zukhruf.Ad-Dukhan.Al-Jasiyah.Al-Ahqaf.Muhammad.Al-Fath.Al-Hujurat.Qaf.Az-Zariyat.At-Tur.An-Najm.Al-Qamar.Ar-Rahman.Al-Waqi'ah.Al-Hadid.Al-Mujadalah.Al-Hasyr.Al-Mumtahanah.As-Saff.Al-Jumu'ah.Al-Munafiqun.At-Tagabun.At-Talaq.At-Tahrim.Al-Mulk.Al-Qalam.Al-Haqqah.Al-Ma'arij.Nuh.Al-Jinn.Al-Muzzammil.Al-Muddassir.Al-Qiyamah.Al-Insan.Al-Mursalat.An-Naba'.An-Nazi'at.'Abasa.At-Takwir.Al-Infitar.Al-Mutaffifin.Al-Insyiqaq.Al-Buruj.At-Tariq.Al-A'la.Al-Gasiyah.Al-Fajr.Al-Balad.Asy-Syams.Al-Lail.Ad-Duha.Asy-Syarh.At-Tin.Al-'Alaq.Al-Qadr.Al-Bayyinah.Az-Zalzalah.Al-'Adiyat.Al-Qari'ah.At-Takasur.Al-'Asr.Al-Humazah.Al-Fil.Quraisy.Al-Ma'un.Al-Kausar.Al-Kafirun.An-Nasr.Al-Lahab.Al-Ikhlas.Al-Falaq.An-Nas".split(
    '.',
  );
