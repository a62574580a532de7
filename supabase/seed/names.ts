/*
 * Draws a full name for a student together with a religion and the names of both parents. One
 * tradition is chosen first by weight, and its lists then supply the given name and either a last
 * name or a clan name. The clan passes to the father, while the mother gets a different one. All
 * randomness comes from the generator passed in, so the order of the draws is part of the result.
 */
import type { Random } from './random.ts';

export type Gender = 'L' | 'P';

/**
 * Gender keys the lists, `L` for the father and `P` for the mother. A tradition with `marga` may
 * leave `belakang` empty, since its students carry the clan name instead of a last name.
 */
interface Tradition {
  depan: Record<Gender, string[]>;
  belakang: Record<Gender, string[]>;
  /** Handed down from the father. */
  marga?: string[];
  /** First names of the parents' generation, where they differ from the usual ones. */
  tua?: Record<Gender, string[]>;
  /**
   * Pairs of religion and relative weight; the weights need not add up to any fixed sum.
   */
  agama: [string, number][];
}

/**
 * Splits only at a comma followed by a space, so `Neng Salma` stays one name, while a comma
 * without the space would fuse two names into one.
 */
const list = (names: string) => names.split(', ');

const SUNDA: Tradition = {
  depan: {
    L: list(
      'Rifki, Gilang, Rangga, Galih, Ilham, Raka, Wildan, Agung, Ridwan, Dadan, Cecep, Fikri, Rizal, Yogi',
    ),
    P: list(
      'Neng Salma, Intan, Sinta, Tiara, Resti, Wulan, Silvi, Anisa, Elsa, Dinda, Mega, Euis, Rini, Lala',
    ),
  },
  belakang: {
    L: list(
      'Nugraha, Permana, Hidayat, Kurniawan, Ramdani, Maulana, Firmansyah, Suhendar, Wiguna, Saepudin, Sopandi, Gumilar, Herdiana, Juliana, Kartawijaya, Sunarya, Taufik, Mulyana, Rustandi',
    ),
    P: list(
      'Nuraeni, Rahayu, Komalasari, Fitriani, Rostiana, Maharani, Nurjanah, Apriliani, Permatasari, Susilawati, Agustin, Kurniasih, Novianti, Gustiani, Sari, Kusumah, Meilani',
    ),
  },
  agama: [['Islam', 1]],
};

const JAWA: Tradition = {
  depan: {
    L: list(
      'Bagas, Bima, Aditya, Danang, Wahyu, Arif, Yudha, Satria, Dwi, Pandu, Krisna, Fajar, Dimas, Bayu',
    ),
    P: list('Ayu, Ratih, Dyah, Sekar, Galuh, Retno, Laras, Endah, Niken, Puspita, Anggun, Rahma, Tri, Wahyu'),
  },
  belakang: {
    L: list(
      'Prasetyo, Nugroho, Saputra, Wicaksono, Santoso, Wibowo, Susilo, Pamungkas, Hartono, Setyawan, Utomo, Purnomo, Kurniadi, Budiarto, Hermawan, Sulistyo, Wahono, Anggoro',
    ),
    P: list(
      'Lestari, Wulandari, Handayani, Puspitasari, Kusumaningrum, Widyaningsih, Anggraini, Pertiwi, Setyaningrum, Purwanti, Utami, Ningsih, Astuti, Kinasih, Safitri, Larasati',
    ),
  },
  agama: [['Islam', 1]],
};

const ARAB: Tradition = {
  depan: {
    L: list(
      'Muhammad Rizky, Ahmad Zaki, Muhammad Fathan, Abdul Aziz, Umar, Farhan, Hafiz, Yusuf, Luthfi, Naufal, Zidan, Alif, Haikal',
    ),
    P: list(
      'Aisyah, Zahra, Nabila, Khansa, Nadia, Fatimah, Hana, Alya, Syifa, Naila, Safira, Kayla, Siti Nurul',
    ),
  },
  belakang: {
    L: list(
      'Ramadhan, Hakim, Abdillah, Syahputra, Habibi, Alfarizi, Hidayatullah, Rahman, Assegaf, Al Farisi, Akbar, Mubarok, Al Ghifari, Zulfikar, Pratama, Fadhilah, Baihaqi, Nasrullah, Anshori, Attamimi',
    ),
    P: list(
      'Azzahra, Ramadhani, Humaira, Zahira, Aulia, Khairunnisa, Maulida, Rahmah, Salsabila, Fadillah, Nurfadilah, Shabira, Mardhiyah, Amalia, Putri Kirana, Hasna, Qurrota Aini, Az Zahwa, Latifah',
    ),
  },
  agama: [['Islam', 1]],
};

/**
 * With weights 5 and 1, about five in six families come out as `Kristen`.
 */
const BATAK: Tradition = {
  depan: {
    L: list('Daniel, Jonathan, Samuel, Yosua, Gabriel, Ruben, Andreas, Kristian, Togi, Parlindungan'),
    P: list('Debora, Ruth, Grace, Yohana, Theresia, Natalia, Gloria, Esther, Rotua, Lamria'),
  },
  belakang: { L: [], P: [] },
  marga: list('Simanjuntak, Siregar, Sihombing, Hutapea, Panjaitan, Nainggolan, Sitompul, Manurung, Siahaan'),
  tua: {
    L: list('Parulian, Jonson, Marihot, Saut, Tumpal, Robert'),
    P: list('Rosdiana, Tiurma, Herlina, Nurmala, Bertha'),
  },
  agama: [
    ['Kristen', 5],
    ['Katolik', 1],
  ],
};

const MINANG: Tradition = {
  depan: {
    L: list('Rahmat, Fadli, Ihsan, Taufik, Rendi, Syahrul, Afdal, Hendri'),
    P: list('Suci, Rahmi, Yolanda, Mutiara, Latifa, Vani, Dila, Annisa'),
  },
  belakang: { L: list('Putra, Akbar, Fauzan, Ilahi'), P: list('Ramadhani, Oktaviani, Rahmadani, Yulia') },
  marga: list('Chaniago, Koto, Piliang, Tanjung, Sikumbang, Jambak, Guci'),
  tua: {
    L: list('Syafrizal, Yulizar, Zainal, Amrizal'),
    P: list('Yusnidar, Ermawati, Nurhayati, Desmawati'),
  },
  agama: [['Islam', 1]],
};

const TIONGHOA: Tradition = {
  depan: {
    L: list('Kevin, Jason, Nicholas, Steven, Felix, William, Vincent, Edward, Calvin, Darren'),
    P: list('Michelle, Jessica, Felicia, Angeline, Clarissa, Vanessa, Stephanie, Cindy, Evelyn'),
  },
  belakang: { L: [], P: [] },
  marga: list('Wijaya, Tanuwijaya, Halim, Gunawan, Salim, Lim, Tan, Hartanto, Susanto, Kusnadi, Lie'),
  tua: { L: list('Budi, Hendrik, Johan, Tony, Rudy, Eddy'), P: list('Lilian, Susi, Linda, Meilani, Yenny') },
  agama: [
    ['Kristen', 3],
    ['Katolik', 3],
    ['Buddha', 2],
  ],
};

/**
 * The given names already contain a space, which rules out a middle name. `family` compares
 * against this very object, so a copy of it in the table below would lose the special handling.
 */
const BALI: Tradition = {
  depan: {
    L: list('I Putu, I Made, I Nyoman, I Ketut, I Kadek, I Komang'),
    P: list('Ni Putu, Ni Made, Ni Nyoman, Ni Ketut, Ni Kadek, Ni Komang'),
  },
  belakang: {
    L: list('Aditya Pranata, Yoga Saputra, Surya Mahendra, Agus Artawan, Dharma Wiguna'),
    P: list('Ayu Pratiwi, Diah Cahyani, Sri Lestari, Intan Maharani, Ratna Dewi'),
  },
  agama: [['Hindu', 1]],
};

/**
 * The weights add up to 100, so each can be read as a percentage; keep the sum if that reading
 * should hold.
 */
const TRADITIONS: [Tradition, number][] = [
  [SUNDA, 34],
  [JAWA, 21],
  [ARAB, 24],
  [BATAK, 6],
  [MINANG, 6],
  [TIONGHOA, 7],
  [BALI, 2],
];

/**
 * Some of these are also given names, which is why `family` checks that the two differ.
 */
const TENGAH: Record<Gender, string[]> = {
  L: list('Aditya, Dwi, Surya, Putra, Akbar, Eka'),
  P: list('Putri, Nur, Dwi, Aulia, Ayu, Eka'),
};

/**
 * The general stock for parents: given names where the tradition has no `tua`, last names where
 * there is no clan.
 */
const ORANG_TUA: Record<Gender, { depan: string[]; belakang: string[] }> = {
  L: {
    depan: list(
      'Agus, Bambang, Dedi, Eko, Hendra, Iwan, Joko, Maman, Rudi, Sugeng, Tatang, Wawan, Mulyadi, Suparman',
    ),
    belakang: list('Supriyadi, Suryana, Setiawan, Hermawan, Sutisna, Mulyana, Kurnia, Rohman, Sudrajat'),
  },
  P: {
    depan: list('Aminah, Eti, Iis, Neneng, Siti, Sri, Tini, Yanti, Yuyun, Wiwin, Lilis, Rohayati, Sumarni'),
    belakang: list('Suryati, Rohaeni, Kurniasih, Hartati, Sumiati, Mulyati, Hasanah, Maryati, Sulastri'),
  },
};

export interface Family {
  nama: string;
  agama: string;
  ayah: string;
  ibu: string;
}

/**
 * Leaves out false, undefined and empty parts, so an absent middle or last name doesn't leave a
 * double space.
 */
const words = (...parts: (string | false | undefined)[]) => parts.filter(Boolean).join(' ');

/**
 * With a clan the name is given name plus clan. Without one, 3 in 10 parents have a single name
 * and the others get a last name from the general stock, not from the tradition.
 */
function parent(next: Random, gender: Gender, tradition: Tradition, marga?: string): string {
  const { depan, belakang } = ORANG_TUA[gender];
  const first = next.pick(tradition.tua?.[gender] ?? depan);
  if (marga) return words(first, marga);
  return next.chance(0.3) ? first : words(first, next.pick(belakang));
}

/** A student and the parents, named as one family of one tradition. */
export function family(next: Random, gender: Gender): Family {
  const tradition = next.weighed(TRADITIONS);
  // Undefined for a tradition without clans; the rest of the function uses that to tell the two
  // cases apart.
  const marga = tradition.marga && next.pick(tradition.marga);
  const first = next.pick(tradition.depan[gender]);
  // Clan traditions skip this draw, which also keeps `pick` away from their empty lists.
  const last = tradition === BALI || !marga ? next.pick(tradition.belakang[gender]) : undefined;
  const middle = next.pick(TENGAH[gender]);
  // A middle name needs a last name and a given name of one word that differs from it, so `Aditya
  // Aditya Prasetyo` can't occur. The chance stands last and is drawn only when the other
  // conditions hold.
  const withMiddle = last && !first.includes(' ') && first !== middle && next.chance(0.3);
  // About 1 in 25 students with a last name goes by that name alone. Balinese names are exempt.
  const single = last && tradition !== BALI && next.chance(0.04);
  // Balinese parents are named from the same lists as the children, everyone else through
  // `parent`.
  const parentsName = (sex: Gender, name?: string) =>
    tradition === BALI
      ? words(next.pick(BALI.depan[sex]), next.pick(BALI.belakang[sex]))
      : parent(next, sex, tradition, name);
  // The properties are evaluated from top to bottom, so moving one changes the draws of those
  // after it. `Daniel` with the clan `Siregar` becomes `Daniel Siregar`, and the father carries
  // `Siregar` too. The mother's clan is picked from the list without that name, so a clan list
  // needs at least two different entries.
  return {
    nama: single ? last : words(first, withMiddle && middle, last, marga),
    agama: next.weighed(tradition.agama),
    ayah: parentsName('L', marga),
    // Nobody marries into the own clan.
    ibu: parentsName('P', tradition.marga && next.pick(tradition.marga.filter(name => name !== marga))),
  };
}
