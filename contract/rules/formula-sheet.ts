/**
 * Holds a fixed sheet of formulas and searches it by subject and text. Each entry carries one
 * subject key; the filter narrows by that key first, then looks for the text in the other three
 * fields. Results keep the order of the sheet and share its entry objects, so changing a result
 * would change the sheet.
 */
export type Subject = 'math' | 'phys' | 'chem' | 'bio';

export interface FormulaEntry {
  cat: Subject;
  name: string;
  formula: string;
  /**
   * Explains the symbols or adds a condition. It is searched too, which is how "ATP" finds
   * cellular respiration.
   */
  desc: string;
}

/** In the order in which they are shown. */
export const formulaSheet: FormulaEntry[] = [
  { cat: 'math', name: 'محیط دایره', formula: 'C = 2πr', desc: 'r = شعاع' },
  { cat: 'math', name: 'مساحت دایره', formula: 'A = πr²', desc: 'r = شعاع' },
  { cat: 'math', name: 'قضیه فیثاغورس', formula: 'a² + b² = c²', desc: 'c = وتر مثلث قائم‌الزاویه' },
  { cat: 'math', name: 'حجم کره', formula: 'V = (4/3)πr³', desc: 'r = شعاع' },
  { cat: 'math', name: 'تبعیضگر', formula: 'Δ = b² − 4ac', desc: 'معادله درجه دو ax²+bx+c=0' },
  { cat: 'math', name: 'فرمول درجه دو', formula: 'x = (−b ± √Δ) / 2a', desc: 'حل معادله درجه دو' },
  { cat: 'math', name: 'مجموع تصاعد حسابی', formula: 'Sn = n(a₁+aₙ) / 2', desc: 'n = تعداد جملات' },
  { cat: 'math', name: 'مساحت مثلث', formula: 'A = (1/2) × b × h', desc: 'b = قاعده، h = ارتفاع' },
  { cat: 'phys', name: 'قانون دوم نیوتن', formula: 'F = ma', desc: 'F=نیرو(N)، m=جرم(kg)، a=شتاب(m/s²)' },
  { cat: 'phys', name: 'انرژی جنبشی', formula: 'Ek = ½mv²', desc: 'm=جرم، v=سرعت' },
  { cat: 'phys', name: 'انرژی پتانسیل', formula: 'Ep = mgh', desc: 'g ≈ 9.8 m/s²، h=ارتفاع' },
  { cat: 'phys', name: 'قانون اهم', formula: 'V = IR', desc: 'V=ولتاژ(V)، I=جریان(A)، R=مقاومت(Ω)' },
  { cat: 'phys', name: 'توان الکتریکی', formula: 'P = VI = I²R', desc: 'P=توان(W)' },
  { cat: 'phys', name: 'سرعت متوسط', formula: 'v = Δx / Δt', desc: 'Δx=جابجایی، Δt=زمان' },
  { cat: 'chem', name: 'گاز ایده‌آل', formula: 'PV = nRT', desc: 'P=فشار، V=حجم، n=مول، T=دمای کلوین' },
  { cat: 'chem', name: 'غلظت مولار', formula: 'M = n / V', desc: 'n=مول، V=حجم (لیتر)' },
  { cat: 'chem', name: 'pH', formula: 'pH = −log[H⁺]', desc: 'در ۲۵°C، pH+pOH=14' },
  { cat: 'chem', name: 'عدد آووگادرو', formula: 'Nₐ = 6.022 × 10²³ mol⁻¹', desc: 'تعداد ذرات در یک مول' },
  { cat: 'bio', name: 'فتوسنتز', formula: '6CO₂ + 6H₂O → C₆H₁₂O₆ + 6O₂', desc: 'در حضور نور و کلروفیل' },
  { cat: 'bio', name: 'تنفس سلولی', formula: 'C₆H₁₂O₆ + 6O₂ → 6CO₂ + 6H₂O', desc: 'آزادسازی ATP' },
];

/** Those of a subject that hold what is sought, exactly as it is written. */
export function filterFormulas(category: Subject | 'all', query: string): FormulaEntry[] {
  // A blank query becomes an empty text, which every string includes, so the whole subject is
  // returned.
  const sought = query.trim();
  // The comparison is case-sensitive and character for character: "pH" finds its entry but "ph"
  // doesn't, and "mv2" misses "mv²".
  return formulaSheet.filter(
    ({ cat, name, formula, desc }) =>
      (category === 'all' || cat === category) && [name, formula, desc].some(text => text.includes(sought)),
  );
}
