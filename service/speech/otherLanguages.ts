/** Languages that people speak and read in recordings, but that the app itself has no texts in. */
export const otherLanguages = ['ko', 'es', 'fr', 'de'] as const
export type OtherLanguage = (typeof otherLanguages)[number]

/** A sentence in the order of `otherLanguages`. */
export type OtherWords = readonly [ko: string, es: string, fr: string, de: string]

/** The sentences of each conversation, in their order. */
export const otherWords: Record<string, OtherWords[]> = {
  market: [
    [
      '안녕하세요, 여름 장터 이야기를 해 봅시다.',
      'Buenos días, hablemos del mercado de verano.',
      'Bonjour, parlons du marché d’été.',
      'Guten Morgen, sprechen wir über den Sommermarkt.',
    ],
    [
      '날짜는 정해졌습니다. 6월 둘째 토요일입니다.',
      'La fecha ya está fijada: el segundo sábado de junio.',
      'La date est fixée : le deuxième samedi de juin.',
      'Der Termin steht fest: der zweite Samstag im Juni.',
    ],
    [
      '좋네요. 서른 자리 중에 벌써 스물두 자리가 찼어요.',
      'Genial, de los treinta puestos ya hay veintidós ocupados.',
      'Super, sur les trente stands, vingt-deux sont déjà pris.',
      'Prima, von den dreißig Ständen sind schon zweiundzwanzig vergeben.',
    ],
    [
      '그런데 먹거리가 부족해서, 모퉁이 빵집에 물어볼게요.',
      'Pero falta comida, así que preguntaré en la panadería de la esquina.',
      'Mais il manque à manger, je vais demander à la boulangerie du coin.',
      'Aber es fehlt noch Essen, ich frage mal die Bäckerei an der Ecke.',
    ],
    [
      '비가 오면 어떻게 하죠?',
      '¿Qué hacemos si llueve?',
      'Que faisons-nous s’il pleut ?',
      'Was machen wir, wenn es regnet?',
    ],
    [
      '학교 체육관을 빌릴 수 있어요. 어제 물어봤습니다.',
      'Nos prestan el gimnasio de la escuela. Lo pregunté ayer.',
      'On peut avoir le gymnase de l’école. J’ai demandé hier.',
      'Wir können die Turnhalle der Schule haben. Ich habe gestern gefragt.',
    ],
    [
      '그럼 전날 정오에 일기예보를 보고 정합시다.',
      'Entonces miramos el pronóstico el día antes al mediodía y decidimos.',
      'Alors regardons la météo la veille à midi, et décidons.',
      'Dann schauen wir am Vortag mittags auf die Vorhersage und entscheiden.',
    ],
    [
      '포스터는 이번 주에 만들어서 금요일에 보내 드릴게요.',
      'Haré el cartel esta semana y te lo envío el viernes.',
      'Je fais l’affiche cette semaine et je te l’envoie vendredi.',
      'Ich mache das Plakat diese Woche und schicke es dir am Freitag.',
    ],
    [
      '좋아요, 다음 주 화요일 같은 시간에 봐요.',
      'Bien, nos vemos el próximo martes a la misma hora.',
      'Bien, à mardi prochain, même heure.',
      'Gut, bis nächsten Dienstag um dieselbe Zeit.',
    ],
  ],
  sleep: [
    [
      '오늘은 우리 모두가 매일 하는 일, 잠에 대해 이야기하겠습니다.',
      'Hoy hablamos de algo que todos hacemos cada día: dormir.',
      'Aujourd’hui, parlons d’une chose que nous faisons tous chaque jour : dormir.',
      'Heute geht es um etwas, das wir alle jeden Tag tun: schlafen.',
    ],
    [
      '많은 사람이 자는 동안 뇌도 쉰다고 생각합니다.',
      'Mucha gente cree que el cerebro descansa mientras dormimos.',
      'Beaucoup pensent que le cerveau se repose pendant que nous dormons.',
      'Viele glauben, dass sich das Gehirn ausruht, während wir schlafen.',
    ],
    [
      '사실 뇌는 바쁩니다. 낮에 겪은 일을 다시 재생하거든요.',
      'En realidad está ocupado: repite lo que vivimos durante el día.',
      'En fait, il est occupé : il rejoue ce que nous avons vécu dans la journée.',
      'In Wirklichkeit ist es beschäftigt: Es spielt noch einmal ab, was wir am Tag erlebt haben.',
    ],
    [
      '중요한 것은 남고, 나머지는 서서히 잊힙니다.',
      'Lo importante se queda y el resto se borra poco a poco.',
      'L’important reste, et le reste s’efface peu à peu.',
      'Das Wichtige bleibt, und der Rest verblasst langsam.',
    ],
    [
      '한 실험에서 두 그룹의 학생이 단어 마흔 개를 외웠습니다.',
      'En un experimento, dos grupos de estudiantes aprendieron cuarenta palabras.',
      'Dans une expérience, deux groupes d’étudiants ont appris quarante mots.',
      'In einem Experiment lernten zwei Gruppen von Studierenden vierzig Wörter.',
    ],
    [
      '한 그룹은 바로 잤고, 다른 그룹은 밤새 복습했습니다.',
      'Un grupo se fue a dormir, el otro estudió toda la noche.',
      'Un groupe est allé se coucher, l’autre a révisé toute la nuit.',
      'Die eine Gruppe ging ins Bett, die andere lernte die ganze Nacht.',
    ],
    [
      '복습한 쪽이 더 많이 기억했겠죠?',
      '¿Seguro que los que estudiaron recordaron más?',
      'Ceux qui ont révisé en ont sûrement retenu plus ?',
      'Bestimmt wussten die mehr, die gelernt haben?',
    ],
    [
      '정반대입니다. 잠을 잔 쪽이 3분의 1을 더 기억했습니다.',
      'Todo lo contrario: los que durmieron recordaron un tercio más.',
      'Bien au contraire : ceux qui ont dormi en ont retenu un tiers de plus.',
      'Ganz im Gegenteil: Wer geschlafen hatte, wusste ein Drittel mehr.',
    ],
    [
      '낮잠도 도움이 되나요?',
      '¿También ayuda una siesta al mediodía?',
      'Une sieste à midi aide-t-elle aussi ?',
      'Hilft auch ein Mittagsschlaf?',
    ],
    [
      '네, 20분이면 충분합니다. 더 자면 오히려 피곤해져요.',
      'Sí. Bastan veinte minutos; más tiempo cansa.',
      'Oui. Vingt minutes suffisent ; au-delà, on se sent fatigué.',
      'Ja. Zwanzig Minuten genügen, mehr macht müde.',
    ],
    [
      '그러니 시험 전날 저녁에는 일찍 주무세요.',
      'Así que la noche antes del examen, acostaos temprano.',
      'Alors, la veille de l’examen, couchez-vous tôt.',
      'Geht also am Abend vor der Prüfung bitte früh ins Bett.',
    ],
  ],
  bicycles: [
    [
      '시간 내주셔서 감사합니다. 보통 하루를 어떻게 보내세요?',
      'Gracias por su tiempo. ¿Cómo es un día normal?',
      'Merci de prendre le temps. À quoi ressemble une journée normale ?',
      'Danke für Ihre Zeit. Wie sieht ein normaler Tag aus?',
    ],
    [
      '여덟 시에 문을 열고 어제 남은 것부터 시작해요. 하루에 여덟 대에서 열 대쯤 고칩니다.',
      'Abro a las ocho y empiezo con lo que quedó de ayer. Reparo de ocho a diez bicicletas al día.',
      'J’ouvre à huit heures et je commence par ce qui reste de la veille. Je répare huit à dix vélos par jour.',
      'Ich öffne um acht und beginne mit dem, was von gestern übrig ist. Ich repariere acht bis zehn Fahrräder am Tag.',
    ],
    [
      '봄이 제일 바빠요. 다들 지하실에서 자전거를 꺼내 오니까요.',
      'La primavera es lo peor, cuando todos sacan la bicicleta del sótano.',
      'Le printemps est le pire, quand tout le monde sort son vélo de la cave.',
      'Am schlimmsten ist der Frühling, wenn alle ihr Fahrrad aus dem Keller holen.',
    ],
    [
      '그때는 얼마나 기다려야 하나요?',
      '¿Cuánto hay que esperar entonces?',
      'Combien de temps faut-il attendre alors ?',
      'Wie lange wartet man dann?',
    ],
    ['일주일쯤이요.', 'Más o menos una semana.', 'Environ une semaine.', 'Ungefähr eine Woche.'],
    [
      '일하면서 가장 불편한 점은 무엇인가요?',
      '¿Qué es lo que más le molesta en su trabajo?',
      'Qu’est-ce qui vous gêne le plus dans votre travail ?',
      'Was stört Sie bei der Arbeit am meisten?',
    ],
    [
      '전화요. 손은 기름투성이인데 계속 울려요.',
      'El teléfono. Tengo las manos llenas de aceite y no deja de sonar.',
      'Le téléphone. J’ai les mains pleines d’huile, et il n’arrête pas de sonner.',
      'Das Telefon. Meine Hände sind voller Öl, und es klingelt ständig.',
    ],
    [
      '게다가 모두 같은 걸 물어봐요. 제 자전거 다 됐나요?',
      'Y todos preguntan lo mismo: ¿ya está mi bicicleta?',
      'Et tous posent la même question : mon vélo est-il prêt ?',
      'Und alle fragen dasselbe: Ist mein Fahrrad fertig?',
    ],
    [
      '예약은 어떻게 관리하세요?',
      '¿Cómo apunta las citas?',
      'Comment notez-vous les rendez-vous ?',
      'Wie halten Sie Ihre Termine fest?',
    ],
    [
      '이 공책에 적어요. 가끔은 저도 못 읽겠어요.',
      'En este cuaderno. A veces ni yo mismo lo entiendo.',
      'Dans ce cahier. Parfois, je n’arrive pas à me relire.',
      'In diesem Heft. Manchmal kann ich es selbst nicht lesen.',
    ],
    [
      '소원이 하나 있다면 무엇인가요?',
      'Si pudiera pedir un deseo, ¿cuál sería?',
      'Si vous aviez un seul vœu, lequel serait-ce ?',
      'Wenn Sie einen Wunsch frei hätten, welcher wäre es?',
    ],
    [
      '자전거가 다 되면 손님에게 바로 메시지가 가는 거요.',
      'Que los clientes reciban un mensaje en cuanto su bicicleta esté lista.',
      'Que les clients reçoivent un message dès que leur vélo est prêt.',
      'Dass die Kunden eine Nachricht bekommen, sobald ihr Fahrrad fertig ist.',
    ],
    [
      '그러면 전화가 절반은 줄 거예요.',
      'Eso me ahorraría la mitad de las llamadas.',
      'Cela m’épargnerait la moitié des appels.',
      'Das würde mir die Hälfte der Anrufe ersparen.',
    ],
    [
      '알겠습니다. 첫 버전이 나오면 바로 보여 드리러 올게요.',
      'Entiendo. Volveremos en cuanto tengamos una primera versión que enseñarle.',
      'Je vois. Nous reviendrons dès que nous aurons une première version à vous montrer.',
      'Verstehe. Wir kommen wieder, sobald wir Ihnen eine erste Version zeigen können.',
    ],
  ],
}
